import { type StyleProp, View, type ViewStyle } from 'react-native';
import { DrawingView, type DrawingViewProps } from '@/platform/skia/DrawingView';

interface TrackedCanvasProps extends DrawingViewProps {
  style?: StyleProp<ViewStyle>;
  label: string;
}

export function TrackedCanvas({ style, label, ...drawing }: TrackedCanvasProps) {
  return (
    <View accessible role="img" aria-label={label} style={style}>
      <DrawingView {...drawing} />
    </View>
  );
}

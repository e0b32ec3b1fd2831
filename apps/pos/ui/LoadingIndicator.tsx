import { ActivityIndicator, type ActivityIndicatorProps } from 'react-native';
import { useTheme } from './theme/useTheme';

export function LoadingIndicator(props: ActivityIndicatorProps) {
  return <ActivityIndicator color={useTheme().colors.loadingIndicator} {...props} />;
}

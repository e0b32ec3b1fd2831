import { posBuildInfo } from '@/app/backend/posBuildInfo';
import { Text, type TextProps } from '@/ui/Text';

export function PosBuildLabel(look: TextProps) {
  return <Text {...look}>{`v${posBuildInfo.version} · Build ${posBuildInfo.build}`}</Text>;
}

/*
 * Shows the version and build in the caller's text style, and names a running script update only
 * in the label for screen readers.
 */
import { posBuildInfo } from '@/backend/posBuildInfo';
import { scriptUpdateService } from '@/platform/scriptUpdateService';
import { Text, type TextProps } from '@/ui/Text';

export function PosBuildLabel(look: TextProps) {
  const build = `v${posBuildInfo.version} · Build ${posBuildInfo.build}`;
  const { runningUpdateId } = scriptUpdateService;
  return (
    <Text {...look} aria-label={runningUpdateId ? `${build}. Running update ${runningUpdateId}` : build}>
      {build}
    </Text>
  );
}

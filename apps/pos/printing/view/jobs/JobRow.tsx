/*
 * Draws one print job as a tappable line with its title, reference, local time and status badge,
 * and mounts the job's details beneath it while it is expanded. The row holds no state: the parent
 * decides which job is open through `expanded`, and a press reports the wanted id back through
 * `onExpand`.
 */
import { memo } from 'react';
import { StyleSheet, View } from 'react-native';
import { Touchable } from '@/ui/buttons/Touchable';
import { Text } from '@/ui/Text';
import { jobBadgeText } from '../../model/jobs/jobReview';
import { hasFailed, type PrintJobSummary } from '../../model/jobs/printJob';
import { Caret, listStyles, RowTitles } from '../controls/lists';
import { usePrintingTheme } from '../controls/printingTheme';
import { Hint } from '../controls/texts';
import { JobDetails } from './JobDetails';

/**
 * Failure wins over every other state, since `hasFailed` is tested first for both background and
 * text. Only a job that has not failed falls back to `calmColor`.
 */
function Badge({ job }: { job: PrintJobSummary }) {
  const theme = usePrintingTheme();
  const calmColor = job.state === 'confirmed' ? theme.success : 'secondaryText';
  return (
    <View style={[styles.badge, { backgroundColor: hasFailed(job) ? theme.warningSurface : theme.surface }]}>
      <Text size={12} weight="medium" color={hasFailed(job) ? theme.warning : calmColor}>
        {jobBadgeText(job)}
      </Text>
    </View>
  );
}

interface JobRowProps {
  job: PrintJobSummary;
  expanded: boolean;
  /**
   * Receives the id to open, or null when the row that is already open is pressed.
   */
  onExpand(jobId: number | null): void;
}

/**
 * `memo` pays off because the list passes its state setter, whose identity is stable, so opening a
 * job re-renders only rows whose `expanded` or `job` changed.
 */
export const JobRow = memo(function JobRow({ job, expanded, onExpand }: JobRowProps) {
  const title = `#${job.id} · ${job.kind === 'receipt' ? 'Customer copy' : 'Kitchen ticket'}`;
  return (
    <>
      <Touchable
        aria-label={`Print job ${job.id}`}
        aria-expanded={expanded}
        onPress={() => onExpand(expanded ? null : job.id)}
        style={listStyles.row}
      >
        <RowTitles title={title} detail={job.reference} numberOfLines={1} />
        <Hint>{new Date(job.created_at).toLocaleString()}</Hint>
        <View style={styles.badgeColumn}>
          <Badge job={job} />
        </View>
        <Caret open={expanded} />
      </Touchable>
      {expanded && <JobDetails job={job} />}
    </>
  );
});

const styles = StyleSheet.create({
  badgeColumn: { minWidth: 120, alignItems: 'flex-end' },
  badge: { paddingHorizontal: 10, paddingVertical: 5, borderRadius: 7 },
});

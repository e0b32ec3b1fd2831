/*
 * Lists the print jobs handed in by the parent, ten at a time, under a filter for all jobs or only
 * those needing attention. Filtering comes first and paging second, so the counts refer to the
 * filtered list. The filter, the number of rows shown and the single expanded id live here, while
 * each row only reports presses. Until `loaded` is true a loading placeholder replaces the list,
 * so an empty array is not mistaken for having no jobs.
 */
import { PrinterIcon } from 'phosphor-react-native/src/icons/Printer';
import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { LoadingIndicator } from '@/ui/LoadingIndicator';
import { layout } from '@/ui/layout';
import { showNotices } from '@/ui/notices/showNotices';
import { Text } from '@/ui/Text';
import { PillTabs } from '@/ui/tabs/PillTabs';
import { cancelFailedPrints } from '../../data/jobs/jobActions';
import { cancelledJobsText, needsAttention } from '../../model/jobs/jobReview';
import type { PrintJobSummary } from '../../model/jobs/printJob';
import { PageButton } from '../controls/buttons';
import { FramedList, MutedIcon } from '../controls/lists';
import { Hint } from '../controls/texts';
import { PrintingSection } from '../settings/PrintingSection';
import { JobRow } from './JobRow';

const PAGE_SIZE = 10;

/**
 * Order matters, because the component picks an entry by index: 0 for everything, 1 for attention.
 * `as const` keeps the values as literal types, which gives `chooseFilter` its exact parameter
 * type.
 */
const FILTERS = [
  {
    value: 'all',
    label: 'All jobs',
    empty: 'No print jobs yet',
    hint: 'Your receipts and tickets will appear here.',
  },
  {
    value: 'attention',
    label: 'Needs attention',
    empty: 'All caught up',
    hint: 'No jobs need your attention.',
  },
] as const;

function Placeholder({ children }: { children: ReactNode }) {
  return (
    <FramedList>
      <View style={[layout.centered, styles.placeholder]}>{children}</View>
    </FramedList>
  );
}

interface PrintJobsProps {
  restaurantId: string;
  jobs: PrintJobSummary[];
  /**
   * False while `jobs` cannot be relied on yet; it also disables the button that cancels failed
   * prints.
   */
  loaded: boolean;
}

/** Where staff settle what printing could not settle by itself. */
export function PrintJobs({ restaurantId, jobs, loaded }: PrintJobsProps) {
  const [attentionOnly, setAttentionOnly] = useState(false);
  const [shownCount, setShownCount] = useState(PAGE_SIZE);
  // One id for the whole list, so opening a row closes the one before it.
  const [expandedId, setExpandedId] = useState<number | null>(null);
  const filter = FILTERS[attentionOnly ? 1 : 0];
  const listed = attentionOnly ? jobs.filter(needsAttention) : jobs;
  // May be negative, which hides the button. With 23 jobs it is 13 at first, 3 after one press and
  // -7 after two, when all rows are shown.
  const remaining = listed.length - shownCount;

  // Going back to the first page keeps a long expansion of one list from carrying over to the
  // other.
  function chooseFilter(value: typeof filter.value) {
    setAttentionOnly(value === 'attention');
    setShownCount(PAGE_SIZE);
  }

  // The success notice waits for the cancellation and words its message from the result. If the
  // cancellation rejects, no notice is shown and the rejection passes to the button that called
  // this.
  async function cancelAll() {
    const message = cancelledJobsText(await cancelFailedPrints(restaurantId));
    showNotices([{ kind: 'success', title: 'Failed prints cleared', message }]);
  }

  return (
    <PrintingSection
      title="Print jobs"
      description="Review the latest 100 jobs on this POS. Check the paper before retrying an uncertain result or creating a reprint."
    >
      <PillTabs
        glassTrack
        label="Print job filter"
        options={FILTERS}
        value={filter.value}
        onChange={chooseFilter}
      />
      {attentionOnly && (
        <View style={[layout.row, styles.cancelAll]}>
          <Hint style={layout.fill}>
            Stops retries for all blocked jobs on this POS for this location. Orders and print history are
            kept. Jobs marked “Check paper” still need review.
          </Hint>
          <PageButton label="Cancel all failed prints" disabled={!loaded} action={cancelAll} />
        </View>
      )}
      {!loaded && (
        <Placeholder>
          <LoadingIndicator />
          <Hint>Loading print jobs…</Hint>
        </Placeholder>
      )}
      {loaded && listed.length === 0 && (
        <Placeholder>
          <MutedIcon icon={PrinterIcon} size={28} />
          <Text weight="medium">{filter.empty}</Text>
          <Hint>{filter.hint}</Hint>
        </Placeholder>
      )}
      {loaded && listed.length > 0 && (
        <FramedList>
          {listed.slice(0, shownCount).map((job) => (
            <JobRow key={job.id} job={job} expanded={job.id === expandedId} onExpand={setExpandedId} />
          ))}
        </FramedList>
      )}
      {loaded && remaining > 0 && (
        <PageButton label={`Show more (${remaining})`} action={() => setShownCount(shownCount + PAGE_SIZE)} />
      )}
    </PrintingSection>
  );
}

const styles = StyleSheet.create({
  cancelAll: { gap: 16 },
  placeholder: { gap: 6, minHeight: 150, padding: 24 },
});

/*
 * Shows the paper settings of one printer: width, cutting, solid black backgrounds and extra feed.
 * Each control hands `save` just the field it changes, and the displayed values come from
 * `profile`, so a change appears once the parent passes an updated profile. Missing optional
 * values read as off for solid black and 0 for extra lines.
 */
import { PillTabs } from '@/ui/tabs/PillTabs';
import { feedPrinter } from '../../data/printers/printerChecks';
import { paperWidthOptions } from '../../model/receipt/receiptLayout';
import { PanelButton } from '../controls/buttons';
import type { ProfileSettingsProps } from '../controls/DrawerSettings';
import { FramedList } from '../controls/lists';
import { useOperations } from '../controls/operations';
import { PaperFeedSlider } from '../controls/PaperFeedSlider';
import { SwitchRow } from '../controls/SwitchRow';
import { Hint, Subheading } from '../controls/texts';

/**
 * `onSlidingChange` tells the parent when a finger is on the feed slider. The printer panel turns
 * its scrolling off meanwhile, so that the drag does not move the page too.
 */
export function PaperSettings({
  profile,
  save,
  onSlidingChange,
}: ProfileSettingsProps & { onSlidingChange(sliding: boolean): void }) {
  // Width and feed changes go through `run` and are disabled while `busy`. The switches get their
  // save function directly instead.
  const { busy, run } = useOperations();
  return (
    <>
      <Subheading>Paper width</Subheading>
      <PillTabs
        equalWidth
        label="Paper width"
        options={paperWidthOptions}
        value={profile.width}
        disabled={busy}
        onChange={(width) => run(() => save({ width }))}
      />
      <FramedList>
        <SwitchRow label="Cut paper after printing" value={profile.cut} save={(cut) => save({ cut })} />
      </FramedList>
      <Hint>Cutting requires an automatic cutter. Changes save immediately for this printer.</Hint>
      <FramedList>
        <SwitchRow
          label="Avoid solid black backgrounds"
          value={profile.avoidSolidBlack ?? false}
          save={(avoidSolidBlack) => save({ avoidSolidBlack })}
        />
      </FramedList>

      <Subheading>Paper alignment</Subheading>
      <Hint>
        Extra feed after each receipt brings the last lines to the tear edge. Start with 4 lines if the end
        appears on the next receipt.
      </Hint>
      <PaperFeedSlider
        value={profile.feedLines ?? 0}
        disabled={busy}
        onSlidingChange={onSlidingChange}
        onChange={(feedLines) => run(() => save({ feedLines }))}
      />
      <Hint>Extra lines · saved immediately for this printer. Applied before cutting.</Hint>
      <PanelButton label="Advance paper now" action={() => feedPrinter(profile)} />
      <Hint>
        Advances the selected number of lines (4 when set to 0). Does not reprint or clear unfinished jobs. If
        the printer restarts or content is missing, check Print jobs instead.
      </Hint>
    </>
  );
}

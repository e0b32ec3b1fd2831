import { isRecord } from '@/lib/json';
import type { DeliveryScheduleEntry } from './deliveryAvailability';
import type { DeliverySettingsRecord } from './deliverySettings';
import { type DeliveryPricingDraft, inUnit } from './pricingDraft';

interface EditedSettings {
  settings: DeliverySettingsRecord;
  draft: DeliveryPricingDraft;
}

/** Each field as it was edited since it was read, or else as it is stored now. */
function rebased<Value>(read: Value, edited: Value, stored: Value): Value {
  if (edited === read) return stored;
  if (!isRecord(read) || !isRecord(edited) || !isRecord(stored)) return edited;
  const fields = Object.keys({ ...stored, ...edited });
  return Object.fromEntries(
    fields.map((field) => [field, rebased(read[field], edited[field], stored[field])]),
  ) as Value;
}

type Week = Record<number, DeliveryScheduleEntry | undefined>;

const weekOf = (schedule: DeliveryScheduleEntry[]): Week =>
  Object.fromEntries(schedule.map((entry) => [entry.day_of_week, entry]));

function rebasedSchedule(
  read: DeliveryScheduleEntry[],
  edited: DeliveryScheduleEntry[],
  stored: DeliveryScheduleEntry[],
) {
  const week = rebased(weekOf(read), weekOf(edited), weekOf(stored));
  return Object.values(week).filter((entry) => entry !== undefined);
}

/** The edits made since the settings were read, in what is stored now. They undo nothing that another till has saved. */
export function rebasedEdits(
  read: EditedSettings,
  edited: EditedSettings,
  stored: EditedSettings,
): EditedSettings {
  const schedule = (method: 'delivery_schedule' | 'pickup_schedule') =>
    rebasedSchedule(read.settings[method], edited.settings[method], stored.settings[method]);
  const draft = rebased(read.draft, edited.draft, stored.draft);
  return {
    settings: {
      ...rebased(read.settings, edited.settings, stored.settings),
      delivery_schedule: schedule('delivery_schedule'),
      pickup_schedule: schedule('pickup_schedule'),
    },
    // The shown distances are in the unit that was chosen last, here or there.
    draft: inUnit(draft, draft.unit),
  };
}

/** What staff have changed of the stored settings, by the names under which it is saved. Rates not yet stored are new. */
export function changedFields(stored: EditedSettings, edited: EditedSettings): string[] {
  const before: Record<string, unknown> = {
    ...stored.settings,
    pricing: stored.settings.pricing && stored.draft,
  };
  const now = Object.entries({ ...edited.settings, pricing: edited.draft });
  return now.flatMap(([field, value]) =>
    JSON.stringify(value) === JSON.stringify(before[field]) ? [] : [field],
  );
}

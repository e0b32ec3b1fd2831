import { callWebApi } from '@/backend/webApi';
import { DEFAULT_CURRENCY } from '@/lib/currencyFormatting';
import { errorMessage } from '@/lib/errors';
import { sameJson } from '@/lib/json';
import { createLatestRequest } from '@/lib/latestRequest';
import { object, text } from '@/lib/looseValues';
import { createStore, patchStore, type ReadableStore } from '@/lib/store';
import { showNotices } from '@/ui/notices/showNotices';
import { type DeliverySettingsRecord, settingsToSave } from '../model/settings/deliverySettings';
import { type DeliveryPricingDraft, deliveryPricingDraft } from '../model/settings/pricingDraft';

export interface HeldSettings {
  settings: DeliverySettingsRecord;
  draft: DeliveryPricingDraft;
  countryCode: string;
  timezone: string;
  currency: string;
}

interface EditorState {
  /** Null until loaded. */
  held: HeldSettings | null;
  saving: boolean;
  saved: boolean;
  error: string;
}

export type SettingsEditor = ReturnType<typeof createSettingsEditor>;

const LOADING: EditorState = { held: null, saving: false, saved: false, error: '' };

/** Loads the settings, or saves the given ones, and answers what is stored. */
async function requestSettings(restaurantId: string, body?: object): Promise<HeldSettings> {
  const answer = object(
    await callWebApi('/api/pos/delivery-settings', {
      query: { restaurant: restaurantId },
      body,
      signedOut: 'Sign in again to manage delivery settings.',
      failed: 'Delivery settings are unavailable.',
    }),
  );
  const stored = { delivery_schedule: [], pickup_schedule: [], ...object(answer.settings) };
  const settings = stored as Partial<DeliverySettingsRecord> as DeliverySettingsRecord;
  return {
    settings,
    draft: deliveryPricingDraft(settings.pricing),
    countryCode: text(answer.countryCode),
    timezone: text(answer.timezone),
    currency: text(answer.currency) || DEFAULT_CURRENCY,
  };
}

/** A location's delivery settings while they are edited. Nothing is sent before `save`. */
export function createSettingsEditor(restaurantId: string) {
  const store = createStore(LOADING);
  const patch = (change: Partial<EditorState>) => patchStore(store, change);
  const loads = createLatestRequest();
  /** What staff have changed and not saved. It is laid over the settings each time that they are loaded. */
  let changes: Partial<DeliverySettingsRecord> = {};
  let pricing: DeliveryPricingDraft | null = null;
  let isShown = false;

  return {
    state: store as ReadableStore<EditorState>,

    async load() {
      isShown = true;
      // What is stored comes with the save's answer.
      if (store.get().saving) return;
      const signal = loads.begin();
      store.set(LOADING);
      try {
        const stored = await requestSettings(restaurantId);
        const settings = { ...stored.settings, ...changes };
        const held = { ...stored, settings, draft: pricing ?? stored.draft };
        // A save may have failed behind another screen, and its changes would look as if they were stored.
        const error = sameJson(held, stored) ? '' : 'Your changes are not saved yet.';
        if (!signal.aborted) patch({ held, error });
      } catch (error) {
        if (!signal.aborted) patch({ error: errorMessage(error, 'Delivery settings are unavailable.') });
      }
    },

    leave() {
      isShown = false;
    },

    edit(change: Partial<DeliverySettingsRecord>) {
      const { held } = store.get();
      changes = { ...changes, ...change };
      if (held) patch({ held: { ...held, settings: { ...held.settings, ...change } }, saved: false });
    },

    editPricing(draft: DeliveryPricingDraft) {
      const { held } = store.get();
      pricing = draft;
      if (held) patch({ held: { ...held, draft }, saved: false, error: '' });
    },

    async save() {
      const { held, saving } = store.get();
      if (!held || saving) return;
      patch({ saving: true, saved: false, error: '' });
      try {
        const body = settingsToSave(held.settings, held.draft);
        const { settings, draft, countryCode } = await requestSettings(restaurantId, body);
        changes = {};
        pricing = null;
        patch({ held: { ...held, settings, draft, countryCode }, saved: true, saving: false });
      } catch (error) {
        patch({ error: errorMessage(error, 'Could not save settings.'), saving: false });
        if (isShown) return;
        // Whoever has closed the store and gone on, perhaps past the PIN pad, would believe that it is closed.
        const message = 'The last changes may not be saved.';
        showNotices([{ kind: 'error', lasting: true, title: 'Check delivery settings', message }]);
      }
    },

    dismissMessage: () => patch({ saved: false, error: '' }),
  };
}

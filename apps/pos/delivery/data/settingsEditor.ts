import { callWebApi, WEB_API_LIMIT_MS } from '@/app/backend/webApi';
import { whileAwaited } from '@/app/backend/whileAwaited';
import { showLastingNoticeAt, showNoticeAt } from '@/app/session/data/lastingNotices';
import { DEFAULT_CURRENCY } from '@/lib/currencyFormatting';
import { errorMessage } from '@/lib/errors';
import { sameJson } from '@/lib/json';
import { createLatestRequest } from '@/lib/latestRequest';
import { object, text } from '@/lib/looseValues';
import { createStore, patchStore, type ReadableStore } from '@/lib/store';
import { withdrawNotices } from '@/ui/notices/showNotices';
import { type DeliverySettingsRecord, settingsToSave } from '../model/settings/deliverySettings';
import { type DeliveryPricingDraft, deliveryPricingDraft } from '../model/settings/pricingDraft';
import { changedFields, rebasedEdits } from '../model/settings/rebasedEdits';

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

const NOT_SAVED = 'Delivery settings not saved';

const LOADING: EditorState = { held: null, saving: false, saved: false, error: '' };

/** Loads the settings, or saves those named of the given ones, and answers what is stored. */
async function requestSettings(
  restaurantId: string,
  body?: object,
  changed: string[] = [],
): Promise<HeldSettings> {
  const request = (headers?: Record<string, string>) =>
    callWebApi('/api/pos/delivery-settings', {
      query: { restaurant: restaurantId },
      body,
      headers: body && { ...headers, 'x-pos-changed': changed.join() || 'none' },
      signedOut: 'Sign in again to manage delivery settings.',
      failed: 'Delivery settings are unavailable.',
    });
  const answer = object(await (body ? whileAwaited(WEB_API_LIMIT_MS, request) : request()));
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
  /** What the held settings were before they were edited, and at each save since that went unanswered. */
  let earlier: HeldSettings[] = [];
  let isOnView = false;

  return {
    state: store as ReadableStore<EditorState>,

    /**
     * Called whenever the settings come on view, until `leave`. What was not saved by then is dropped, or staff would
     * take the store for closed.
     */
    async load() {
      isOnView = true;
      // The save's own answer is the newer one.
      if (store.get().saving) return;
      const signal = loads.begin();
      store.set(LOADING);
      try {
        const held = await requestSettings(restaurantId);
        if (signal.aborted) return;
        patch({ held });
        earlier = [held];
      } catch (error) {
        if (!signal.aborted) patch({ error: errorMessage(error, 'Delivery settings are unavailable.') });
      }
    },

    /** What was not saved, or fails to be from now on, becomes a notice: staff take the store for closed, say. */
    leave() {
      isOnView = false;
      const { held, saving } = store.get();
      if (!held || saving || sameJson(held, earlier.at(-1))) return;
      const message = 'Nothing has changed, as “Save changes” was not pressed.';
      showNoticeAt(restaurantId, 'Delivery settings', { kind: 'error', title: NOT_SAVED, message });
    },

    edit(change: Partial<DeliverySettingsRecord>) {
      const { held } = store.get();
      if (!held) return;
      patch({ held: { ...held, settings: { ...held.settings, ...change } }, saved: false });
    },

    editPricing(draft: DeliveryPricingDraft) {
      const { held } = store.get();
      if (!held) return;
      patch({ held: { ...held, draft }, saved: false, error: '' });
    },

    async save() {
      const { held, saving } = store.get();
      if (!held || saving) return;
      loads.cancel();
      patch({ saving: true, saved: false, error: '' });
      try {
        const stored = await requestSettings(restaurantId);
        let current = stored;
        // What differs from any of the earlier ones is staff's: they may have turned back what a lost save has stored.
        for (const before of earlier) current = { ...current, ...rebasedEdits(before, held, current) };
        const body = settingsToSave(current.settings, current.draft);
        earlier.push(held);
        const changed = changedFields(stored, current);
        const { settings, draft, countryCode } = await requestSettings(restaurantId, body, changed);
        const answered = { ...held, settings, draft, countryCode };
        earlier = [answered];
        patch({ held: answered, saved: true, saving: false });
        withdrawNotices([NOT_SAVED]);
      } catch (error) {
        const message = errorMessage(error, 'Could not save settings.');
        patch({ error: message, saving: false });
        if (!isOnView) showLastingNoticeAt(restaurantId, { kind: 'error', title: NOT_SAVED, message });
      }
    },

    dismissMessage: () => patch({ saved: false, error: '' }),
  };
}

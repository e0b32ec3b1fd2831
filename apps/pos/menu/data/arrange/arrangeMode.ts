import { problemSentence } from '@/lib/posErrorMessages';
import { createStore, patchStore, type ReadableStore } from '@/lib/store';
import { createTimer } from '@/lib/timer';
import { keyValue } from '@/platform/keyValue';
import { readStored } from '@/session/data/storedValues';
import { showFailure, showLargeFailure, showNotices } from '@/ui/notices/showNotices';
import {
  type Arrangement,
  arrangedItems,
  arrangementOf,
  type GridShape,
} from '../../model/arrange/arrangement';
import type { CardLook } from '../../model/arrange/cardLook';
import type { QuickLayoutStyle } from '../../model/arrange/quickLayout';
import { MIN_GRID_CELLS } from '../../model/cardGridLayout';
import type { ItemView } from '../../model/menuViews';
import type { LiveMenu } from '../liveMenu';
import { parseArrangeDraft, writeArrangeDraft } from './arrangeDraft';
import { loadCardLook, saveCardLook } from './cardLookStorage';
import { sendArrangement } from './sendArrangement';

const BACKUP_DELAY_MS = 500;
const DRAFT_LOST = { title: 'Draft unavailable', message: 'Could not restore the previous arrangement.' };
const BACKED_UP =
  'Your layout and colours are backed up on this device. Retry Save, or reopen Arrange after restarting to restore them.';
const NOT_BACKED_UP = 'Your edits are still open. Keep this screen open and try Save again.';

type ArrangeState = {
  /** Null until it has been read from the device. */
  savedLook: CardLook | null;
  /** Set while Arrange mode is open. */
  arrangement: Arrangement | null;
  selectedItemId: string | null;
  /** The quick layout that the cards are still in. */
  selectedQuickLayout: QuickLayoutStyle | null;
  saving: boolean;
  grid: GridShape;
};

const showLargeError = (title: string, message: string) => showLargeFailure(title, message);

export type ArrangeMode = ReturnType<typeof createArrangeMode>;

/** The cards' saved look, and the arranging of one category with its backup on the device. */
export function createArrangeMode(menu: LiveMenu) {
  const draftKey = `korvel-arrange-draft:v1:${menu.restaurantId}`;
  const store = createStore<ArrangeState>({
    savedLook: null,
    arrangement: null,
    selectedItemId: null,
    selectedQuickLayout: null,
    saving: false,
    grid: { columns: MIN_GRID_CELLS, rows: MIN_GRID_CELLS },
  });
  const backupTimer = createTimer();
  let pendingDraft: Arrangement | null = null;
  let cardSettingsError = '';
  let hasWarnedOfBackup = false;

  async function recoverDraft() {
    try {
      pendingDraft = await readStored(keyValue, draftKey, parseArrangeDraft, DRAFT_LOST);
    } catch (error) {
      console.warn('[Arrange] draft recovery failed', error);
      showNotices([{ kind: 'error', ...DRAFT_LOST }]);
    }
  }

  async function load() {
    try {
      const [savedLook] = await Promise.all([loadCardLook(menu.restaurantId), recoverDraft()]);
      patchStore(store, { savedLook });
    } catch {
      cardSettingsError = 'Saved card sizes could not be loaded. Restart the app to retry.';
    }
  }

  function backUp() {
    writeArrangeDraft(draftKey, store.get().arrangement).catch((error: unknown) => {
      console.warn('[Arrange] draft backup failed', error);
      if (hasWarnedOfBackup) return;
      hasWarnedOfBackup = true;
      showLargeError(
        'Draft backup failed',
        'Keep Arrange open until you save. This draft could not be backed up on the device.',
      );
    });
  }

  function hold(arrangement: Arrangement, selectedQuickLayout: QuickLayoutStyle | null) {
    patchStore(store, { arrangement, selectedQuickLayout });
    if (!store.get().saving) backupTimer.start(BACKUP_DELAY_MS, backUp);
  }

  /** Answers whether it opened. */
  function openArrangeView(categoryId: string, listed: readonly ItemView[], selectedItemId: string): boolean {
    const { savedLook } = store.get();
    if (!savedLook) {
      showFailure('Arrange unavailable', cardSettingsError || 'Card sizes are still loading.');
      return false;
    }
    const draft = pendingDraft?.categoryId === categoryId ? pendingDraft : null;
    const restored = draft && { ...draft, order: arrangedItems(draft, listed).map(({ id }) => id) };
    hasWarnedOfBackup = false;
    patchStore(store, { selectedItemId });
    hold(restored ?? arrangementOf(categoryId, listed, savedLook), null);
    if (restored) {
      showNotices([
        { kind: 'info', title: 'Arrangement restored', message: 'Your unsaved layout and colours are back.' },
      ]);
    }
    return true;
  }

  /** A change of order or size passes the quick layout that the cards are then in, or null. */
  function edit(change: (arrangement: Arrangement) => Arrangement, layout = store.get().selectedQuickLayout) {
    const { arrangement } = store.get();
    if (arrangement) hold(change(arrangement), layout);
  }

  /** Answers whether all of it was saved. If not, the edits stay open. */
  async function saveArrangeView(): Promise<boolean> {
    const { arrangement, saving, savedLook } = store.get();
    const { snapshot } = menu.state.get();
    console.info('[Arrange] save requested', {
      items: arrangement?.order.length,
      sizesReady: !!savedLook,
      saving,
    });
    if (saving || !arrangement) return false;
    if (!snapshot?.categories.some(({ id }) => id === arrangement.categoryId)) {
      showLargeError(
        'Arrangement not saved',
        'The menu is not ready. Your edits remain open; wait for the menu to load and try Save again.',
      );
      return false;
    }

    backupTimer.cancel();
    patchStore(store, { saving: true });
    let advice = NOT_BACKED_UP;
    try {
      await writeArrangeDraft(draftKey, arrangement);
      advice = BACKED_UP;
      const withSavedRows = await sendArrangement(arrangement, snapshot);
      const look = { sizes: arrangement.sizes, palette: arrangement.palette };
      await saveCardLook(menu.restaurantId, look);
      patchStore(store, { savedLook: look });
      menu.patch(withSavedRows);
      console.info('[Arrange] save completed');
      return true;
    } catch (error) {
      console.warn('[Arrange] save failed', error);
      showLargeError('Arrangement not saved', `${problemSentence(error, 'The save failed.')} ${advice}`);
      backupTimer.start(BACKUP_DELAY_MS, backUp);
      return false;
    } finally {
      patchStore(store, { saving: false });
    }
  }

  /** Drops whatever has not been saved. */
  function closeArrangeView() {
    if (store.get().saving) return;
    backupTimer.cancel();
    pendingDraft = null;
    writeArrangeDraft(draftKey, null).catch((error: unknown) =>
      console.warn('[Arrange] draft cleanup failed', error),
    );
    patchStore(store, { arrangement: null, selectedItemId: null });
  }

  /** Makes way for an order. What has not been saved is offered back when this category is next arranged. */
  function setArrangeViewAside() {
    const { arrangement, saving } = store.get();
    if (!arrangement || saving) return;
    backupTimer.cancel();
    backUp();
    pendingDraft = arrangement;
    patchStore(store, { arrangement: null, selectedItemId: null });
    showNotices([{ kind: 'info', title: 'Arrangement kept', message: 'Reopen Arrange to finish it.' }]);
  }

  return {
    state: store as ReadableStore<ArrangeState>,
    load,
    openArrangeView,
    edit,
    saveArrangeView,
    closeArrangeView,
    setArrangeViewAside,
    select: (selectedItemId: string) => patchStore(store, { selectedItemId }),
    setGridShape: (columns: number, rows: number) => patchStore(store, { grid: { columns, rows } }),
  };
}

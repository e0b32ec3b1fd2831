import { memo } from 'react';
import { useStore } from '@/lib/useStore';
import { useLocationCurrency } from '@/session/view/useAuth';
import { TabActionsModal } from '@/tables/view/TabActionsModal';
import { isDeskIdle } from '../../data/desk/deskState';
import { voidCurrentTab } from '../../data/desk/fireAndVoid';
import type { DialogProps } from './dialogProps';
import { ItemEditorDialog, LineDialog } from './LineDialogs';
import { OrderTypeDialog } from './OrderTypeDialog';
import { PromotionCodeSheet, TabDiscountSheet, TabNoteSheet } from './TabSheets';

function VoidPrompt({ desk, onClose }: DialogProps) {
  const isIdle = useStore(desk.state, isDeskIdle);
  return (
    <TabActionsModal
      visible
      reasonOnly
      voidDisabled={!isIdle}
      onVoid={(reason) => voidCurrentTab(desk, reason)}
      onClose={onClose}
    />
  );
}

/** Draws whichever dialog is open. The fire panel is the order panel's to draw. */
export const OrderDialogHost = memo(function OrderDialogHost({
  desk,
  dialogs,
}: Pick<DialogProps, 'desk' | 'dialogs'>) {
  const dialog = useStore(dialogs);
  const currency = useLocationCurrency();
  // A dialog may report its closing after an animation, by which time another can be open.
  const onClose = () => dialogs.update((open) => (open === dialog ? null : open));
  const props = { desk, dialogs, currency, onClose };

  switch (dialog?.kind) {
    case 'newTab':
    case 'convert':
    case 'delivery':
      return <OrderTypeDialog {...props} kind={dialog.kind} />;
    case 'lineMenu':
    case 'quantity':
    case 'lineDiscount':
      return <LineDialog {...props} dialog={dialog} />;
    case 'itemEditor':
      return <ItemEditorDialog {...props} dialog={dialog} />;
    case 'note':
      return <TabNoteSheet {...props} />;
    case 'tabDiscount':
      return <TabDiscountSheet {...props} />;
    case 'promotionCode':
      return <PromotionCodeSheet {...props} expectedCode={dialog.expectedCode} />;
    case 'void':
      return <VoidPrompt {...props} />;
    default:
      return null;
  }
});

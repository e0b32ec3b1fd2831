import { useState } from 'react';
import { ItemDiscountEditor } from '@/item-config/view/sheets/ItemDiscountEditor';
import { ItemNoteEditor } from '@/item-config/view/sheets/ItemNoteEditor';
import { useStore } from '@/lib/useStore';
import { showNotices } from '@/ui/notices/showNotices';
import { editOrder, saveSheet } from '../../data/desk/orderEdits';
import { tabDiscountBasis } from '../../model/orderPricing';
import type { DialogProps } from './dialogProps';

export function TabNoteSheet({ desk, onClose }: DialogProps) {
  const [opened] = useState(desk.state.get().order);
  return (
    <ItemNoteEditor
      visible
      title="Add note to tab"
      initialValue={opened.note}
      onSave={(text) => saveSheet(desk, opened, { note: text })}
      onClose={onClose}
    />
  );
}

export function TabDiscountSheet({ desk, currency, onClose }: DialogProps) {
  const { order, menu, campaigns, now } = useStore(desk.state);
  const [opened] = useState(order);
  return (
    <ItemDiscountEditor
      visible
      title="Add discount to tab"
      currency={currency}
      initialValue={opened.discount}
      {...tabDiscountBasis(order, { menu, campaigns, now })}
      onSave={(discount) => saveSheet(desk, opened, { discount })}
      onClose={onClose}
    />
  );
}

export function PromotionCodeSheet({
  desk,
  expectedCode,
  onClose,
}: DialogProps & { expectedCode: string | null }) {
  const currentCode = useStore(desk.state, (state) => state.order.promotionCode);

  function apply(text: string): boolean {
    const promotionCode = text.toUpperCase();
    if (promotionCode === '' || promotionCode === expectedCode) return editOrder(desk, { promotionCode });
    showNotices([
      { kind: 'error', title: 'Invalid promotion code', message: 'Check the code and try again.' },
    ]);
    return false;
  }

  return (
    <ItemNoteEditor
      visible
      title="Promotion code"
      placeholder="Enter promotion code"
      saveLabel="Apply"
      initialValue={currentCode}
      onSave={apply}
      onClose={onClose}
    />
  );
}

import { sameJson } from '@/lib/json';
import type { HeldOrder } from './heldOrder';

type Detail = 'note' | 'discount' | 'promotionCode' | 'serviceChargeRemoved' | 'deliveryFeeRemoved';

/** What staff can set on an order besides its lines. */
export type OrderDetails = Pick<HeldOrder, Detail>;

const DETAILS: Record<Detail, { name: string; read(order: HeldOrder): unknown }> = {
  note: { name: 'note', read: ({ note }) => note.trim() },
  discount: {
    name: 'discount',
    // Its amount follows from the lines.
    read: ({ discount }) => discount && [discount.mode, discount.value, discount.excludeModifiers],
  },
  promotionCode: { name: 'promotion code', read: ({ promotionCode }) => promotionCode },
  serviceChargeRemoved: { name: 'service charge', read: ({ serviceChargeRemoved }) => serviceChargeRemoved },
  deliveryFeeRemoved: {
    name: 'delivery fee',
    // No other order has one.
    read: ({ tab, deliveryFeeRemoved }) => tab?.fulfillmentType === 'delivery' && deliveryFeeRemoved,
  },
};

export const ORDER_DETAILS = Object.keys(DETAILS) as Detail[];

/** In staff's words. */
export const detailName = (detail: Detail): string => DETAILS[detail].name;

export const isSameDetail = (detail: Detail, order: HeldOrder, other: HeldOrder): boolean =>
  sameJson(DETAILS[detail].read(order), DETAILS[detail].read(other));

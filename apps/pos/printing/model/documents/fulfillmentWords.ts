import type { OrderType } from '@/tabs/model/tabTypes';

export const fulfillmentWords: Record<OrderType, string> = {
  quick_tab: 'Quick tab',
  dine_in: 'DINE IN',
  to_go: 'TAKEAWAY',
  pickup: 'PICKUP',
  delivery: 'DELIVERY',
};

/** Accepts the printed word or the order type itself, in any letter case. */
export function fulfillmentPrintType(word: string): OrderType | undefined {
  const wanted = word.toUpperCase();
  return (Object.keys(fulfillmentWords) as OrderType[]).find(
    (type) => wanted === type.toUpperCase() || wanted === fulfillmentWords[type].toUpperCase(),
  );
}

import { z } from 'zod';
import { type Campaign, REWARD_TYPES } from '../model/campaigns/campaign';

const flag = z.boolean().catch(false);
const optionalText = z.string().nullable().catch(null);
const timeOfDay = z.string().transform((time) => time.slice(0, 'HH:MM'.length));

/** A term that may be left out. One that is there but unreadable spoils the campaign: guessing costs money. */
const orElse = <Value, Fallback>(term: z.ZodType<Value>, fallback: Fallback) =>
  term.nullish().transform((value) => value ?? fallback);

const amount = z.number().nonnegative();
const window = z.object({ day_of_week: z.number(), start_time: timeOfDay, end_time: timeOfDay });

const campaignRow = z.object({
  id: z.string(),
  configuration: z.object({
    name: z.string().catch(''),
    coverage: z.array(z.string()),
    rewardType: z.enum(REWARD_TYPES),
    rewardValue: orElse(amount, 0),
    maximumDiscount: orElse(amount, null),
    minimumOrder: orElse(amount, 0),
    startsOn: orElse(z.string(), ''),
    endsOn: orElse(z.string(), null),
    schedule: orElse(z.array(window), null),
    weekdays: orElse(z.array(z.number()), []),
    appliesTo: z.enum(['all', 'items', 'categories']),
    targetIds: orElse(z.array(z.string()), []),
    segment: orElse(z.string(), 'all'),
    usePromotionCodes: flag,
    promotionCode: optionalText,
    combinable: flag,
    buyQuantity: orElse(z.int().nonnegative(), 1).transform((quantity) => Math.max(1, quantity)),
    giftQuantity: orElse(z.int().nonnegative(), 1),
    giftAnyItem: flag,
    giftSameItem: flag,
    giftItemId: optionalText,
  }),
});

/** Null for a campaign that this app cannot price, such as one with a newer reward type. */
export function readCampaign(row: unknown): Campaign | null {
  return campaignRow.safeParse(row).data ?? null;
}

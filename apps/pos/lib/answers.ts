import { z } from 'zod';

// For reading an answer into a typed record. Only what it cannot be used without must be there: any other field that
// is missing reads as empty, and an unknown one is ignored.

export const amount = z.int();
export const optionalAmount = amount.catch(0);
export const optionalText = z.string().catch('');
export const flag = z.boolean().catch(false);

/** Fails with a sentence for staff when the answer is not what it should be. */
export function readAnswer<Answer>(shape: z.ZodType<Answer>, answer: unknown, unreadable: string): Answer {
  const read = shape.safeParse(answer);
  if (!read.success) throw new Error(unreadable);
  return read.data;
}

const KEPT_MESSAGES = 500;

export interface OutboxMessage {
  /** An e-mail address or a phone number. */
  to: string;
  text: string;
  /** Missing on sign-in codes, which are sent before a location is chosen. */
  restaurantId?: string;
}

/** Stands in for e-mail and text messages. Kept in memory alone, so that no code is ever stored. */
export function createOutbox(onMessage?: (message: OutboxMessage) => void) {
  let messages: OutboxMessage[] = [];
  return {
    send(message: OutboxMessage) {
      messages = [message, ...messages].slice(0, KEPT_MESSAGES);
      onMessage?.(message);
    },
    newestFirst: () => messages,
  };
}

export type Outbox = ReturnType<typeof createOutbox>;

const KEPT_MESSAGES = 500;

export interface OutboxMessage {
  id: number;
  kind: 'code' | 'sms';
  /** An e-mail address or a phone number. */
  to: string;
  text: string;
  /** Missing on sign-in codes, which are sent before a location is chosen. */
  restaurantId?: string;
  sentAt: string;
}

/** Stands in for e-mail and text messages. Kept in memory alone, so that no code is ever stored. */
export function createOutbox(onMessage?: (message: OutboxMessage) => void) {
  let messages: OutboxMessage[] = [];
  let lastId = 0;
  return {
    send(content: Omit<OutboxMessage, 'id' | 'sentAt'>) {
      const message = { ...content, id: ++lastId, sentAt: new Date().toISOString() };
      messages = [message, ...messages].slice(0, KEPT_MESSAGES);
      onMessage?.(message);
    },
    newestFirst: () => messages,
  };
}

export type Outbox = ReturnType<typeof createOutbox>;

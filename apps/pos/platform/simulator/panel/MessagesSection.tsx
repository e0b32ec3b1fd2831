import { useEffect, useState } from 'react';
import { control } from '../outsideWorld';
import { Hint } from './parts';

const POLL_MS = 1_000;
const SHOWN_MESSAGES = 5;

interface Message {
  id: number;
  to: string;
  text: string;
}

function withLinks(text: string) {
  return text.split(/(https?:\/\/\S+)/).map((piece) =>
    piece.startsWith('http') ? (
      <a key={piece} href={piece} target="_blank" rel="noreferrer">
        {piece}
      </a>
    ) : (
      piece
    ),
  );
}

/** The e-mails and text messages that the backend has sent, newest first. */
export function MessagesSection() {
  const [messages, setMessages] = useState<Message[]>([]);
  useEffect(() => {
    const load = () => control<Message[]>('outbox').then(setMessages, () => undefined);
    void load();
    const poll = setInterval(load, POLL_MS);
    return () => clearInterval(poll);
  }, []);

  if (messages.length === 0) return <Hint>Sign-in codes and text messages appear here.</Hint>;
  return messages.slice(0, SHOWN_MESSAGES).map(({ id, to, text }) => (
    <div key={id} className="card">
      <Hint>To {to}</Hint>
      {withLinks(text)}
    </div>
  ));
}

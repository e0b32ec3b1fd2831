import { useEffect, useState } from 'react';
import { reuseJsonSnapshot } from '@/lib/json';
import { control } from '../outsideWorld';
import { Hint } from './parts';

const POLL_MS = 1_000;
const SHOWN_MESSAGES = 5;

type Message = { id: number; to: string; text: string };

function WithLink({ text }: { text: string }) {
  const [before, link, after] = text.split(/(https?:\/\/\S+)/);
  return (
    <div>
      {before}
      {link && (
        <a href={link} target="_blank" rel="noreferrer">
          {link}
        </a>
      )}
      {after}
    </div>
  );
}

/** The e-mails and text messages that the local backend would have sent. */
export function MessagesSection() {
  const [messages, setMessages] = useState<Message[]>([]);

  useEffect(() => {
    const load = () =>
      control<Message[]>('outbox').then(
        (all) => setMessages((shown) => reuseJsonSnapshot(shown, all.slice(0, SHOWN_MESSAGES))),
        () => undefined,
      );
    void load();
    const poll = setInterval(load, POLL_MS);
    return () => clearInterval(poll);
  }, []);

  if (messages.length === 0) return <Hint>Sign-in codes and text messages to guests appear here.</Hint>;
  return messages.map(({ id, to, text }) => (
    <div key={id} className="card">
      <Hint>To {to}</Hint>
      <WithLink text={text} />
    </div>
  ));
}

import { Hint } from './parts';
import { usePolledList } from './usePolledList';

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
  const messages = usePolledList<Message>('outbox').slice(0, SHOWN_MESSAGES);
  if (messages.length === 0) return <Hint>Sign-in codes and text messages to guests appear here.</Hint>;
  return messages.map(({ id, to, text }) => (
    <div key={id} className="card">
      <Hint>To {to}</Hint>
      <WithLink text={text} />
    </div>
  ));
}

import { control } from '../outsideWorld';
import { Action, Hint, Row } from './parts';
import { usePolledList } from './usePolledList';

type Link = { tabId: string; label: string; url: string };

/** The links that guests have been sent or shown, and can still pay. */
export function PaymentLinksSection() {
  const links = usePolledList<Link>('payment-links');
  if (links.length === 0)
    return <Hint>Take a payment with Link Pay or QR Pay, then pay it here as the guest.</Hint>;
  return links.map(({ tabId, label, url }) => (
    <div key={tabId} className="card">
      <a href={url} target="_blank" rel="noreferrer">
        {label}
      </a>
      <Row>
        <Action label="Open the link" run={() => control('open-link', { tabId })} />
        <Action label="Pay the link" run={() => control('pay-link', { tabId })} />
      </Row>
    </div>
  ));
}

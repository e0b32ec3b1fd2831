/*
 * Lists the payment links that can still be paid and lets a guest open or pay one. Both visits go
 * through guestVisit, which picks a link from payableLinks and passes its token to visitLink, with
 * pay as the one difference.
 */
import { z } from 'zod';
import { type LinkDetails, linkAmount, linkUrl, visitLink } from '../api/paymentPage';
import type { Backend } from '../backend';
import { Refusal } from '../gateway/refusal';
import { control, forRestaurant } from './control';

/** Newest first. */
async function payableLinks({ db }: Backend, restaurantId: string): Promise<LinkDetails[]> {
  // The query leaves out links that have a payment, but that alone does not make one payable, so
  // the state worked out by link_details is checked afterwards.
  const rows = await db.sql<{ link: LinkDetails }>(
    `select private.link_details(link) as link
     from private.payment_links link join pos_payment_link_status using (tab_id)
     where link.restaurant_id = $1 and payment_id is null
     order by sent_at desc`,
    [restaurantId],
  );
  return rows.map(({ link }) => link).filter(({ state }) => state === 'payable');
}

/** The guest follows the link of the given tab, or else the newest. */
const guestVisit = (visit: { pay: boolean }) =>
  control(forRestaurant.extend({ tabId: z.guid().optional() }), async ({ restaurantId, tabId }, backend) => {
    const links = await payableLinks(backend, restaurantId);
    // A tab without a payable link is refused; the newest link is not taken in its place.
    const link = tabId ? links.find((each) => each.tabId === tabId) : links[0];
    if (!link) throw new Refusal(404, 'No such link is waiting to be paid.');
    return visitLink(backend, link.token, visit);
  });

export const paymentLinkControls = {
  'payment-links': control(forRestaurant, async ({ restaurantId }, backend) =>
    (await payableLinks(backend, restaurantId)).map((link) => ({
      tabId: link.tabId,
      label: `${link.title} · ${linkAmount(link)}`,
      url: linkUrl(backend.url, link),
    })),
  ),
  'open-link': guestVisit({ pay: false }),
  'pay-link': guestVisit({ pay: true }),
};

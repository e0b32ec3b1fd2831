/*
 * Shows a guest's membership card as a web page, found by the token in its address and needing no
 * sign-in.
 */
import { html } from 'hono/html';
import { apiRoutes } from './frame';
import { guestPage } from './guestPage';

interface MembershipCard {
  restaurantName: string;
  holder: string | null;
  visits: number;
  tiers: { name: string; type: string; points: number }[];
}

/**
 * Points appear for tiers of the type "points", and other tiers show their name alone. A holder
 * without a name is called "Member".
 */
const face = ({ restaurantName, holder, visits, tiers }: MembershipCard) => html`
  <h1>${restaurantName}</h1>
  <strong>${holder ?? 'Member'}</strong>
  ${tiers.map(({ name, type, points }) => html`<p>${name}${type === 'points' ? ` · ${points} points` : ''}</p>`)}
  <small>${visits} ${visits === 1 ? 'visit' : 'visits'}</small>
`;

export const membershipCardPage = apiRoutes().get('/membership/card/:token', async (c) => {
  // Open routes have no caller, so this goes to the database directly and the token alone selects
  // the card.
  const card = await c.var.backend.db.sql.call<MembershipCard | null>('private.membership_card', {
    p_token: c.req.param('token'),
  });
  const body = card ? face(card) : html`<h1>This card is no longer valid</h1>`;
  return guestPage(c, { title: 'Membership card', body, found: !!card });
});

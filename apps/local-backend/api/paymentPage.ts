/*
 * Shows a guest the bill behind a payment link and lets them pay it in a simulated way. Viewing
 * and paying share one address, one handler and one SQL function, and differ by a flag taken from
 * the request method. The state that comes back decides whether the page offers a button or
 * explains the outcome.
 */
import { html } from 'hono/html';
import type { Backend } from '../backend';
import { type ApiContext, apiRoutes } from './frame';
import { guestPage } from './guestPage';

export interface LinkDetails {
  token: string;
  tabId: string;
  restaurantId: string;
  restaurantName: string;
  title: string;
  currency: string;
  totalAmountMinor: number;
  placedAt: string;
  isTest: boolean;
  state: 'payable' | 'paid' | 'changed' | 'closed';
}

/**
 * Covers the states other than "payable", which gets a button in place of a message.
 */
const OUTCOMES = {
  paid: 'Paid. Thank you!',
  changed: 'This order has changed. Please ask for a new link.',
  closed: 'There is nothing left to pay with this link.',
};

export const linkUrl = (origin: string, { token }: LinkDetails) => `${origin}/pay/${token}`;

/**
 * Amounts are kept in minor units, so 5800 in GBP reads £58.00.
 */
export const linkAmount = ({ currency, totalAmountMinor }: LinkDetails) =>
  new Intl.NumberFormat('en-GB', { style: 'currency', currency }).format(totalAmountMinor / 100);

/**
 * Takes the backend and not a request, and runs without a caller because guests do not sign in.
 * Null means that no link has this token.
 */
export const visitLink = ({ db }: Backend, token: string, { pay }: { pay: boolean }) =>
  db.transaction((sql) =>
    sql.call<LinkDetails | null>('private.visit_payment_link', { p_token: token, p_pay: pay }),
  );

function bill(link: LinkDetails) {
  // The form names no target, so the browser posts to the page's own address, and that request
  // arrives as a payment.
  const action =
    link.state === 'payable'
      ? html`<form method="post"><button>Pay ${linkAmount(link)}</button></form>`
      : html`<p role="status">${OUTCOMES[link.state]}</p>`;
  return html`
    <h1>${link.restaurantName}</h1>
    <p>${link.title}${link.isTest ? ' · Test payment' : ''}</p>
    <strong>${linkAmount(link)}</strong>
    ${action}
  `;
}

const page = (link: LinkDetails | null) => html`
  ${link ? bill(link) : html`<h1>This link is no longer valid</h1>`}
  <small>This page stands in for the payment provider. No card is charged and no money moves.</small>
`;

async function visit(c: ApiContext) {
  // The shared context type does not know the route's parameters, hence the fallback for a missing
  // token.
  const link = await visitLink(c.var.backend, c.req.param('token') ?? '', { pay: c.req.method === 'POST' });
  return guestPage(c, { title: 'Pay your order', body: page(link), found: !!link });
}

/** What a guest's phone shows for a payment link. */
export const paymentPage = apiRoutes().on(['GET', 'POST'], '/pay/:token', visit);

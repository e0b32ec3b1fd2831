import { html } from 'hono/html';
import type { Backend } from '../backend';
import { type ApiContext, apiRoutes } from './frame';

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

const OUTCOMES = {
  paid: 'Paid. Thank you!',
  changed: 'This order has changed. Please ask for a new link.',
  closed: 'There is nothing left to pay with this link.',
};

export const linkUrl = (origin: string, { token }: LinkDetails) => `${origin}/pay/${token}`;

export const linkAmount = ({ currency, totalAmountMinor }: LinkDetails) =>
  new Intl.NumberFormat('en-GB', { style: 'currency', currency }).format(totalAmountMinor / 100);

export const visitLink = ({ db }: Backend, token: string, { pay }: { pay: boolean }) =>
  db.transaction((sql) =>
    sql.call<LinkDetails | null>('private.visit_payment_link', { p_token: token, p_pay: pay }),
  );

function bill(link: LinkDetails) {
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
  <!doctype html>
  <html lang="en-GB">
    <meta charset="utf-8" />
    <meta name="viewport" content="width=device-width, initial-scale=1" />
    <title>Pay your order</title>
    <style>
      body { margin: 15vh auto; max-width: 22rem; padding: 1rem; font-family: system-ui; text-align: center; color: #353a44; }
      strong { display: block; margin: 1.5rem; font-size: 3rem; }
      button { width: 100%; padding: 1rem; border: 0; border-radius: 0.75rem; font: inherit; color: white; background: #3d4158; }
      small { display: block; margin-top: 2rem; color: #5b6272; }
    </style>
    ${link ? bill(link) : html`<h1>This link is no longer valid</h1>`}
    <small>This page stands in for the payment provider. No card is charged and no money moves.</small>
  </html>
`;

async function visit(c: ApiContext) {
  const link = await visitLink(c.var.backend, c.req.param('token') ?? '', { pay: c.req.method === 'POST' });
  c.header('Cache-Control', 'no-store');
  return c.html(page(link), link ? 200 : 404);
}

/** What a guest's phone shows for a payment link. */
export const paymentPage = apiRoutes().on(['GET', 'POST'], '/pay/:token', visit);

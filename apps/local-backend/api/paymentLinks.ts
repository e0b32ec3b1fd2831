/*
 * Issues a payment link for a tab and delivers it either as a text message or as a QR code for the
 * till to show or print. The second route lets the till ask about the payment of that tab.
 */
import QRCode from 'qrcode';
import { z } from 'zod';
import { Refusal } from '../gateway/refusal';
import { apiRoutes, callSql, readBody, readQuery } from './frame';
import { type LinkDetails, linkAmount, linkUrl } from './paymentPage';

const forTab = z.object({ tabId: z.guid() });

const linkRequest = forTab.extend({
  isTest: z.boolean(),
  delivery: z.enum(['sms', 'qr']).default('sms'),
  phone: z.string().default(''),
});

/**
 * Strips spaces, brackets and hyphens, so "+44 7700 900-555" becomes "+447700900555". What is left
 * must be a plus sign and 8 to 15 digits, the first of them not zero.
 */
function dialledNumber(phone: string): string {
  const number = phone.replace(/[\s()-]/g, '');
  if (!/^\+[1-9]\d{7,14}$/.test(number))
    throw new Refusal(400, 'Enter a phone number with its country code.');
  return number;
}

async function qrCodeOf(url: string) {
  // The size counts the modules along one side of the code, without the margin that the image
  // adds.
  return {
    qrImage: await QRCode.toDataURL(url, { margin: 4, scale: 8 }),
    qrModules: QRCode.create(url).modules.size,
  };
}

export const paymentLinksApi = apiRoutes()
  .post('/api/pos/paylink', async (c) => {
    const { tabId, isTest, delivery, phone } = await readBody(c, linkRequest);
    // Checked before the link is issued, so a mistyped number leaves no link behind.
    const to = delivery === 'sms' ? dialledNumber(phone) : null;
    const link = await callSql<LinkDetails>(c, 'private.issue_payment_link', {
      p_tab_id: tabId,
      p_is_test: isTest,
    });
    const { restaurantId, restaurantName, currency, totalAmountMinor, placedAt } = link;
    // Built on the origin the request came in on, so the guest's phone must be able to reach the
    // server under that same address.
    const url = linkUrl(new URL(c.req.url).origin, link);
    if (to) {
      const text = `${restaurantName}: pay ${linkAmount(link)} for ${link.title} at ${url}`;
      c.var.backend.outbox.send({ to, text, restaurantId });
      return c.json({ sent: true });
    }
    const slip = { url, currency, totalAmountMinor, placedAt, restaurantName, isTest: link.isTest };
    return c.json({ ...slip, ...(await qrCodeOf(url)) });
  })
  .get('/api/pos/paylink', async (c) => {
    const args = { p_tab_id: readQuery(c, forTab).tabId };
    return c.json(await callSql(c, 'private.payment_link_confirmation', args));
  });

/*
 * Wraps content in the plain HTML page that guests see on their phones, shared by the payment and
 * membership card pages.
 */
import { html } from 'hono/html';
import type { ApiContext } from './frame';

interface GuestPage {
  title: string;
  /**
   * Must come from the html tag to be inserted as markup. The title is a plain string, so it is
   * escaped.
   */
  body: ReturnType<typeof html>;
  found: boolean;
}

const page = ({ title, body }: GuestPage) => html`
  <!doctype html>
  <html lang="en-GB">
    <meta charset="utf-8" />
    <meta name="viewport" content="width=device-width, initial-scale=1" />
    <title>${title}</title>
    <style>
      body { margin: 15vh auto; max-width: 22rem; padding: 1rem; font-family: system-ui; text-align: center; color: #353a44; }
      strong { display: block; margin: 1.5rem; font-size: 3rem; }
      button { width: 100%; padding: 1rem; border: 0; border-radius: 0.75rem; font: inherit; color: white; background: #3d4158; }
      small { display: block; margin-top: 2rem; color: #5b6272; }
    </style>
    ${body}
  </html>
`;

/** A page for a guest's phone. It is personal, so nothing keeps a copy. */
export function guestPage(c: ApiContext, content: GuestPage) {
  c.header('Cache-Control', 'no-store');
  // The page is rendered either way, so a guest with a dead link reads an explanation although the
  // status is 404.
  return c.html(page(content), content.found ? 200 : 404);
}

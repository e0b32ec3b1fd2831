import type { SeedContext } from './context';

const LOGO_PATH = 'demo/logo.svg';

/** A pot with its lid and three wisps of steam. */
const LOGO = `<svg xmlns="http://www.w3.org/2000/svg" width="224" height="160" viewBox="0 0 112 80">
  <g fill="none" stroke="#8a4316" stroke-width="4" stroke-linecap="round">
    <path d="M40 5q-5 5 0 9t0 9M56 3q-5 5 0 8t0 8M72 5q-5 5 0 9t0 9" />
    <path d="M22 36h68M24 48H13M88 48h11M52 29h8" />
  </g>
  <path d="M25 42h62v19a16 16 0 0 1-16 16H41a16 16 0 0 1-16-16z" fill="#8a4316" />
</svg>`;

/** The restaurant's website, whose logo heads its receipts. */
export async function seedStorefront({ sql, storage, restaurantId }: SeedContext) {
  await storage.put('website-assets', LOGO_PATH, LOGO);
  await sql.insert('restaurant_storefronts', [{ restaurant_id: restaurantId, logo_path: LOGO_PATH }]);
}

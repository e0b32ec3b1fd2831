import type { Hono } from 'hono';
import type { ApiEnv } from './frame';

export const signedInRoutes: Hono<ApiEnv>[] = [
  // Under /api, and reached only with a valid bearer token.
];

export const openRoutes: Hono<ApiEnv>[] = [
  // Reached by anyone: signing in, and pages for guests.
];

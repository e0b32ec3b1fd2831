import { posContextApi, posSignInApi } from './posAuth';
import type { Hono } from 'hono';
import type { ApiEnv } from './frame';

export const signedInRoutes: Hono<ApiEnv>[] = [
  // Under /api, and reached only with a valid bearer token.
  posContextApi,
];

export const openRoutes: Hono<ApiEnv>[] = [
  // Reached by anyone: signing in, and pages for guests.
  posSignInApi,
];

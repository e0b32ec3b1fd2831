/*
 * Sorts the route groups into two lists, by whether a caller must hold a token. webApi mounts
 * openRoutes ahead of its token check and signedInRoutes behind it, so moving a group from one
 * list to the other changes who can reach it.
 */
import type { Hono } from 'hono';
import { customersApi } from './customers';
import { deliveryAddressApi, placesApi } from './delivery/addresses';
import { deliverySettingsApi } from './delivery/settings';
import type { ApiEnv } from './frame';
import { installationsApi } from './installations';
import { kitchenOrdersApi } from './kitchenOrders';
import { membershipCardPage } from './membershipCardPage';
import { onlineReceiptsApi } from './onlineReceipts';
import { paymentLinksApi } from './paymentLinks';
import { paymentPage } from './paymentPage';
import { posContextApi, posSignInApi } from './posAuth';
import { printErrorsApi } from './printErrors';
import { transactionsApi } from './transactions';
import { weatherApi } from './weather';

export const signedInRoutes: Hono<ApiEnv>[] = [
  // Under /api, and reached only with a valid bearer token.
  customersApi,
  installationsApi,
  deliveryAddressApi,
  deliverySettingsApi,
  kitchenOrdersApi,
  onlineReceiptsApi,
  printErrorsApi,
  paymentLinksApi,
  posContextApi,
  transactionsApi,
  weatherApi,
];

/**
 * No caller is set for these handlers. That is why posAuth exports two groups: its context route
 * reads the caller's id and stands in the other list.
 */
export const openRoutes: Hono<ApiEnv>[] = [
  // Reached by anyone: signing in, and pages for guests.
  membershipCardPage,
  paymentPage,
  placesApi,
  posSignInApi,
];

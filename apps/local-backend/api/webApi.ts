/*
 * Builds the web API around one backend, and the order of registration decides who gets in. Open
 * groups are mounted before the token check and answer without it; signed-in groups come after it
 * and can rely on a caller.
 */
import type { Backend } from '../backend';
import { Refusal } from '../gateway/refusal';
import { apiRoutes } from './frame';
import { openRoutes, signedInRoutes } from './routes';

export function webApi(backend: Backend) {
  const api = apiRoutes().use(async (c, next) => {
    c.set('backend', backend);
    await next();
  });
  for (const routes of openRoutes) api.route('/', routes);

  // Whatever no open route has answered needs a token.
  api.use('/api/*', async (c, next) => {
    const caller = await backend.auth.callerOf(c).catch(() => {
      throw new Refusal(401, 'Please sign in again.');
    });
    c.set('caller', caller);
    await next();
  });
  for (const routes of signedInRoutes) api.route('/', routes);
  return api;
}

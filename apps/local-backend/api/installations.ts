/*
 * Registers an app installation, or records which package and version an installation runs and, if
 * given, which download it holds. One endpoint serves both requests and tells them apart by their
 * shape.
 */
import { z } from 'zod';
import { apiRoutes, callSql, readBody } from './frame';

const versionCode = z.int().positive();

const registration = z.object({ action: z.literal('register') });
const report = z.object({
  installationId: z.guid(),
  token: z.guid(),
  packageName: z.string().max(200),
  versionCode,
  versionName: z.string().max(200),
  download: z.object({ versionCode, sha256: z.string().regex(/^[0-9a-f]{64}$/) }).optional(),
});

export const installationsApi = apiRoutes().post('/api/pos/installations', async (c) => {
  const body = await readBody(c, z.union([registration, report]));
  // Unknown keys are stripped during validation, so a report cannot still have an action here,
  // even if one was sent.
  if ('action' in body) return c.json(await callSql(c, 'private.register_installation'));

  await callSql(c, 'private.report_installation', {
    p_id: body.installationId,
    p_token: body.token,
    p_package_name: body.packageName,
    p_version_code: body.versionCode,
    p_version_name: body.versionName,
    p_download: body.download ?? null,
  });
  return c.json({ ok: true });
});

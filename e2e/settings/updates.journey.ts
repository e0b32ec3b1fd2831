import { button } from '@e2e/support/buttons';
import { test } from '@e2e/support/test';
import { expect, type Page } from '@playwright/test';
import { posBuildInfo } from '@/backend/posBuildInfo';
import type {} from '@/platform/simulator/updates/updateControls';

const { version, build } = posBuildInfo;

test.use({ seed: { only: ['team', 'menu'] } });

const androidDialog = (page: Page) => page.getByRole('alertdialog', { name: 'Android' });

const publishRelease = (page: Page, release?: { versionCode?: number; corrupt?: boolean }) =>
  page.evaluate((options) => korvelSimulator.updates.publishRelease(options), release);

test('a release is verified, offered, permitted, installed at the second try, and reported', async ({
  newTill,
  restaurant,
}) => {
  await restaurant.control('publish-release', {
    origin: restaurant.url.replace('http:', 'https:'),
    versionCode: build,
  });
  const till = await newTill({ https: true });
  const { page } = till;
  await till.goTo('Settings');
  await button(page, 'Check for updates').tap();
  await expect(page.getByText('Up to date')).toBeVisible();

  await publishRelease(page, { corrupt: true });
  await button(page, 'Check for updates').tap();
  await expect(page.getByText('Could not check updates')).toBeVisible();
  await expect(button(page, 'Refresh')).toBeHidden();

  await publishRelease(page);
  const download = await till.holdNextAnswer(`${build + 1}.apk`);
  await button(page, 'Check for updates').tap();
  await expect(page.getByText('Preparing new version…')).toBeVisible();
  download.release();

  await page.evaluate(() => korvelSimulator.updates.setInstallsFail(true));
  await button(page, 'Refresh').tap();
  await androidDialog(page).getByRole('button', { name: 'Allow' }).click();
  await androidDialog(page).getByRole('button', { name: 'Update' }).click();
  await expect(
    page.getByText('Android could not install the new version. You can retry Refresh.'),
  ).toBeVisible();

  await page.evaluate(() => korvelSimulator.updates.setInstallsFail(false));
  await button(page, 'Refresh').tap();
  await androidDialog(page).getByRole('button', { name: 'Update' }).click();
  const installed = () =>
    restaurant.sql('select version_name from private.installations where account_id = $1', [
      restaurant.ownerId,
    ]);
  await expect.poll(installed).toEqual([{ version_name: `1.0.${build + 1}` }]);
});

test('a script update waits while staff work, and applies itself at an idle PIN pad', async ({
  till,
  skipTime,
}) => {
  const { page } = till;
  await page.evaluate(() => korvelSimulator.updates.publishScriptUpdate());
  await skipTime(5 * 60_000);
  await expect(page.getByText('New update available')).toBeVisible();
  await skipTime(2 * 60_000);

  await till.lock();
  await skipTime(30_000);
  await expect(page.getByText('New update available')).toBeVisible();
  const reloaded = page.waitForEvent('load');
  // The page goes away in the middle of this jump.
  await skipTime(31_000).catch(() => undefined);
  await reloaded;
  await till.unlock();
  await till.goTo('Settings');
  await expect(page.getByLabel(`v${version} · Build ${build}. Running update `)).toBeVisible();
  await expect(page.getByText('New update available')).toBeHidden();
});

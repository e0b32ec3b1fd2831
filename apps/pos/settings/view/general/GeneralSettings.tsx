import { useTill } from '@/session/view/useTill';
import { SettingsPage } from '@/ui/settings/SettingsPage';
import { ActiveLocationSetting } from './ActiveLocationSetting';
import { ApkUpdateSetting } from './ApkUpdateSetting';
import { AppearanceSetting } from './AppearanceSetting';
import { CallerIdSimulationSetting } from './CallerIdSimulationSetting';
import { TestModeSetting } from './TestModeSetting';
import { TodayTransactionsSetting } from './TodayTransactionsSetting';
import { UpdateCheckSetting } from './UpdateCheckSetting';

export function GeneralSettings() {
  const { restaurant } = useTill();
  return (
    <SettingsPage>
      <AppearanceSetting />
      <CallerIdSimulationSetting restaurantId={restaurant.id} />
      <UpdateCheckSetting />
      <ActiveLocationSetting restaurant={restaurant} />
      <ApkUpdateSetting />
      <TodayTransactionsSetting />
      <TestModeSetting restaurantId={restaurant.id} />
    </SettingsPage>
  );
}

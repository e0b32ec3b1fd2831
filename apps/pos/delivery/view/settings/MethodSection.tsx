import { View } from 'react-native';
import { tabTypeLabels } from '@/tabs/model/tabTypes';
import { SettingsSection } from '@/ui/settings/SettingsSection';
import {
  type DeliveryScheduleEntry,
  type OrderMethod,
  withDayToggled,
  withTime,
} from '../../model/settings/deliveryAvailability';
import { DayRow } from './DayRow';
import { Caption, Note, type SectionProps, SwitchRow, sectionStyles } from './sectionParts';

const DAYS = ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday', 'Sunday'];

type MethodProps = SectionProps & { method: OrderMethod };

function WeeklyHours({ method, settings, timezone, editor, disabled }: MethodProps) {
  const schedule = settings[`${method}_schedule`];
  const setSchedule = (edited: DeliveryScheduleEntry[]) => editor.edit({ [`${method}_schedule`]: edited });
  return (
    <View style={sectionStyles.block}>
      <Caption title={`${tabTypeLabels[method]} days`} />
      {DAYS.map((dayName, index) => (
        <DayRow
          key={dayName}
          methodLabel={tabTypeLabels[method]}
          dayName={dayName}
          hours={schedule.find((entry) => entry.day_of_week === index + 1)}
          format={settings.time_format}
          disabled={disabled}
          onToggle={() => setSchedule(withDayToggled(schedule, index + 1))}
          onTime={(field, time) => setSchedule(withTime(schedule, index + 1, field, time))}
        />
      ))}
      <Note>{`Times are shown in ${timezone}. An end time before the start time continues into the following day.`}</Note>
    </View>
  );
}

/** Whether and when online orders are taken for delivery, or for pickup. */
export function MethodSection(props: MethodProps) {
  const { method, settings, editor, disabled } = props;
  const enabled = `${method}_enabled` as const;
  const autoAccept = `auto_accept_${method}_orders` as const;
  return (
    <SettingsSection
      title={`${tabTypeLabels[method]} times`}
      description={`Choose when this location accepts ${method} orders online.`}
      controlsStyle={sectionStyles.stack}
    >
      <SwitchRow
        title={`Enable ${method}`}
        note={`Allow customers to place ${method} orders from this location.`}
        value={settings[enabled]}
        onChange={(isOn) => editor.edit({ [enabled]: isOn })}
        disabled={disabled}
      />
      <SwitchRow
        title={`Auto-accept ${method} orders`}
        note={`Accept incoming online ${method} orders and print on the assigned receipt printer while Korvel is open.`}
        value={settings[autoAccept]}
        onChange={(isOn) => editor.edit({ [autoAccept]: isOn })}
        disabled={disabled}
      />
      {settings[enabled] && <WeeklyHours {...props} />}
    </SettingsSection>
  );
}

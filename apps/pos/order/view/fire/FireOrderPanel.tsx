import { CaretLeftIcon } from 'phosphor-react-native/src/icons/CaretLeft';
import { LightningIcon } from 'phosphor-react-native/src/icons/Lightning';
import { PrinterIcon } from 'phosphor-react-native/src/icons/Printer';
import { useState } from 'react';
import { ScrollView, View } from 'react-native';
import { backendNow } from '@/lib/backendTime';
import { type TicketCourse, type TicketFireOptions, withTicketCourse } from '@/tabs/model/ticketCourses';
import { GlassButton } from '@/ui/buttons/GlassButton';
import { TinySpinner } from '@/ui/buttons/TinySpinner';
import { Touchable } from '@/ui/buttons/Touchable';
import { layout } from '@/ui/layout';
import { useBackPress } from '@/ui/screens/useBackPress';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import { PANEL_HEADER_HEIGHT } from '../panel/OrderHeader';
import { CourseSelector } from './CourseSelector';
import { ScheduleBlock } from './ScheduleBlock';
import { SwitchRow } from './SwitchRow';

interface FireOrderPanelProps {
  title: string;
  onBack(): void;
  onFire(options: TicketFireOptions): void;
  busy: boolean;
}

/** How a ticket goes to the kitchen: as which course, in a rush, on paper, now or on a timer. */
export function FireOrderPanel({ title, onBack, onFire, busy }: FireOrderPanelProps) {
  const styles = useStyles();
  const { colors } = useTheme();
  const [course, setCourse] = useState<TicketCourse | null>(null);
  const [rush, setRush] = useState(false);
  const [print, setPrint] = useState(true);
  const [isScheduled, setScheduled] = useState(false);
  const [minutes, setMinutes] = useState(30);

  useBackPress(() => busy || onBack());

  function fire() {
    const scheduledFor = isScheduled ? new Date(backendNow() + minutes * 60_000).toISOString() : null;
    onFire({ course, rush, print, scheduledFor });
  }

  return (
    <View style={layout.fill}>
      <View style={[layout.row, styles.header]}>
        <Touchable
          aria-label="Back to ticket"
          onPress={onBack}
          disabled={busy}
          style={[layout.row, styles.back]}
        >
          <CaretLeftIcon size={20} color={colors.iconColor} />
          <Text size={18} weight="medium">
            Fire order
          </Text>
        </Touchable>
        <Text color="secondaryText" numberOfLines={1} style={layout.shrink}>
          {withTicketCourse(title, course)}
        </Text>
      </View>
      <ScrollView nestedScrollEnabled showsVerticalScrollIndicator={false}>
        <CourseSelector selected={course} onChange={setCourse} disabled={busy} />
        <View style={styles.option}>
          <SwitchRow
            icon={LightningIcon}
            label="Rush ticket"
            value={rush}
            onValueChange={setRush}
            disabled={busy}
          />
        </View>
        <View style={styles.option}>
          <SwitchRow
            icon={PrinterIcon}
            label="Print ticket"
            value={print}
            onValueChange={setPrint}
            disabled={busy}
          />
        </View>
        <ScheduleBlock
          isOn={isScheduled}
          onToggle={setScheduled}
          minutes={minutes}
          onMinutesChange={setMinutes}
          disabled={busy}
        />
      </ScrollView>
      <GlassButton
        aria-label="Fire ticket"
        aria-busy={busy}
        onPress={fire}
        disabled={busy}
        backgroundColor={colors.primaryUI}
        height={50}
        borderRadius={12}
        blurIntensity={0}
        glassEffect={0.4}
        angle={-75}
      >
        {busy ? (
          <TinySpinner color="#FFFFFF" />
        ) : (
          <Text weight="semibold" color="#FFFFFF">
            Fire ticket
          </Text>
        )}
      </GlassButton>
    </View>
  );
}

const useStyles = themedStyles(({ colors }) => ({
  header: {
    height: PANEL_HEADER_HEIGHT,
    justifyContent: 'space-between',
    paddingRight: 15,
    borderBottomWidth: 1,
    borderColor: colors.tabHeaderBorder,
  },
  back: { alignSelf: 'stretch', gap: 8, paddingHorizontal: 12 },
  option: { paddingHorizontal: 9, borderBottomWidth: 1, borderColor: colors.tabHeaderBorder },
}));

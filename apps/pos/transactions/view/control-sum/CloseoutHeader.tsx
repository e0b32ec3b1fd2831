import { CheckCircleIcon } from 'phosphor-react-native/src/icons/CheckCircle';
import { StyleSheet, View } from 'react-native';
import { figure, figureText } from '@/printing/model/reports/reportFigures';
import type { SavedReport } from '@/printing/model/reports/savedReport';
import { useAuth } from '@/session/view/useAuth';
import { GlassSurface } from '@/ui/glass/GlassSurface';
import { layout } from '@/ui/layout';
import { SmallText, Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';
import { NO_VALUE } from '../../model/transactionText';

const MONTHS = ['JAN', 'FEB', 'MAR', 'APR', 'MAY', 'JUN', 'JUL', 'AUG', 'SEP', 'OCT', 'NOV', 'DEC'];

function DateTile({ date }: { date: string }) {
  const { colors } = useTheme();
  const [, month = 0, day] = date.split('-').map(Number);
  return (
    <GlassSurface
      width={52}
      height={52}
      borderRadius={12}
      glassEffect={0.4}
      backgroundColor={colors.closeoutDateBackground}
    >
      <View style={[layout.fill, layout.centered]}>
        <Text size={20} lineHeight={22} weight="semibold">
          {day || NO_VALUE}
        </Text>
        <Text size={11} weight="medium">
          {MONTHS[month - 1] ?? MONTHS[0]}
        </Text>
      </View>
    </GlassSurface>
  );
}

function Headline({ label, value, align }: { label: string; value: string | number; align?: 'right' }) {
  return (
    <View style={!align && layout.fill}>
      <SmallText align={align}>{label}</SmallText>
      <Text size={26} weight="semibold" align={align}>
        {value}
      </Text>
    </View>
  );
}

export function CloseoutHeader({ report }: { report: SavedReport }) {
  const { colors } = useTheme();
  const deviceName = useAuth((state) => state.deviceName);
  const { snapshot } = report;
  return (
    <>
      <View style={[layout.row, styles.identity]}>
        <View style={layout.fill}>
          <Text role="heading" size={20} weight="semibold" numberOfLines={1}>
            {deviceName || snapshot.register_name}
          </Text>
          <SmallText numberOfLines={1}>{snapshot.restaurant_name}</SmallText>
        </View>
        <CheckCircleIcon size={20} weight="fill" color={colors.positiveColor} />
        <Text weight="medium" color="positiveColor">
          Register closed
        </Text>
      </View>
      <View style={[layout.row, styles.headlines]}>
        <DateTile date={report.business_date} />
        <Headline
          label={report.is_test ? 'Gross sales · Test mode' : 'Gross sales'}
          value={figureText(figure(snapshot, 'gross_sales_minor'), snapshot)}
        />
        <Headline label="Payments" value={figure(snapshot, 'payment_count') ?? NO_VALUE} align="right" />
      </View>
    </>
  );
}

const styles = StyleSheet.create({
  identity: { gap: 6 },
  headlines: { gap: 14 },
});

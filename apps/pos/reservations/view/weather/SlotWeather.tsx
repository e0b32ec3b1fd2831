/*
 * Draws one hour's weather as a small picture beside a whole-degree temperature, and gives screen
 * readers both as a single phrase. The hour's icon name picks the picture from a fixed table, with
 * a plain cloud for names that the table lacks. The temperature is rounded once, so the drawn and
 * the spoken figures agree.
 */
import { CloudIcon } from 'phosphor-react-native/src/icons/Cloud';
import { CloudFogIcon } from 'phosphor-react-native/src/icons/CloudFog';
import { CloudLightningIcon } from 'phosphor-react-native/src/icons/CloudLightning';
import { CloudMoonIcon } from 'phosphor-react-native/src/icons/CloudMoon';
import { CloudRainIcon } from 'phosphor-react-native/src/icons/CloudRain';
import { CloudSnowIcon } from 'phosphor-react-native/src/icons/CloudSnow';
import { CloudSunIcon } from 'phosphor-react-native/src/icons/CloudSun';
import { MoonIcon } from 'phosphor-react-native/src/icons/Moon';
import { SunIcon } from 'phosphor-react-native/src/icons/Sun';
import { WindIcon } from 'phosphor-react-native/src/icons/Wind';
import { StyleSheet, View } from 'react-native';
import { Label } from '@/ui/inputs/FormControls';
import { layout } from '@/ui/layout';
import { useTheme } from '@/ui/theme/useTheme';
import type { WeatherHour } from '../../model/weather';

/**
 * For the full sun alone: the cloud with a sun takes the secondary text colour, like the other
 * pictures.
 */
const SUN_YELLOW = '#F3C400';

const PICTURES = new Map([
  ['clear-day', SunIcon],
  ['clear-night', MoonIcon],
  ['partly-cloudy-day', CloudSunIcon],
  ['partly-cloudy-night', CloudMoonIcon],
  ['rain', CloudRainIcon],
  ['snow', CloudSnowIcon],
  ['fog', CloudFogIcon],
  ['wind', WindIcon],
  ['thunder-rain', CloudLightningIcon],
  ['thunder-showers-day', CloudLightningIcon],
  ['thunder-showers-night', CloudLightningIcon],
]);

export function SlotWeather({ weather }: { weather?: WeatherHour }) {
  const { colors } = useTheme();
  // The theme hook stands above this return because React needs the same hooks in each render,
  // with or without weather.
  if (!weather) return null;
  const Picture = PICTURES.get(weather.icon) ?? CloudIcon;
  // Tested against null, not for truthiness, so that freezing point still reads "0°C" and not "—".
  // 21.6 gives 22, and -0.4 gives -0, which prints as "0".
  const degrees = weather.temperature === null ? null : Math.round(weather.temperature);
  const spoken = degrees === null ? 'temperature unavailable' : `${degrees} degrees Celsius`;
  return (
    <View accessible role="img" aria-label={`${weather.conditions}, ${spoken}`} style={styles.row}>
      <Picture size={18} weight="fill" color={Picture === SunIcon ? SUN_YELLOW : colors.secondaryText} />
      <Label muted size={13}>
        {degrees === null ? '—' : `${degrees}°C`}
      </Label>
    </View>
  );
}

const styles = StyleSheet.create({ row: { ...layout.row, gap: 6 } });

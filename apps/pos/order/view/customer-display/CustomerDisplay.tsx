import { Geist_400Regular } from '@expo-google-fonts/geist/400Regular';
import { Geist_500Medium } from '@expo-google-fonts/geist/500Medium';
import { useFonts } from 'expo-font';
import { useEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import { useStore } from '@/lib/useStore';
import { Contained } from '@/ui/screens/Contained';
import { StaticThemeProvider } from '@/ui/theme/ThemeProvider';
import { customerDisplaySnapshot, reportCustomerDisplayError } from '../../data/customerDisplayStore';
import { CustomerLogo } from './CustomerLogo';
import { CustomerOrder } from './CustomerOrder';

function CustomerScreen() {
  const { restaurantId, logo, order } = useStore(customerDisplaySnapshot);
  if (!order?.tab || order.restaurantId !== restaurantId) return <CustomerLogo logo={logo} />;
  return <CustomerOrder order={order} tab={order.tab} logo={logo} />;
}

/** The app's second root, on the screen that faces the customer. It has none of the first root's providers. */
export function CustomerDisplay() {
  const [fontsLoaded, fontError] = useFonts({ Geist_400Regular, Geist_500Medium });
  useEffect(() => {
    if (fontError) reportCustomerDisplayError('The customer screen font could not load.');
  }, [fontError]);

  return (
    <View style={styles.screen}>
      <StaticThemeProvider mode="dark">
        <Contained overlay>{(fontsLoaded || fontError) && <CustomerScreen />}</Contained>
      </StaticThemeProvider>
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: '#FFFFFF' },
});

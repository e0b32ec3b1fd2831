import { NavigationBar } from 'expo-navigation-bar';
import { GestureHandlerRootView } from 'react-native-gesture-handler';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import { KeyboardTracking } from '@/platform/KeyboardTracking';
import { KeyboardDismissBoundary } from '@/ui/modals/keyboardDismiss';
import { ThemeProvider } from '@/ui/theme/ThemeProvider';
import { useAppFonts } from '@/ui/theme/useAppFonts';
import { AppContent } from './shell/AppContent';

export function App() {
  if (!useAppFonts()) return null;

  return (
    <GestureHandlerRootView>
      <KeyboardTracking>
        <KeyboardDismissBoundary>
          <NavigationBar hidden />
          <SafeAreaProvider>
            <ThemeProvider>
              <AppContent />
            </ThemeProvider>
          </SafeAreaProvider>
        </KeyboardDismissBoundary>
      </KeyboardTracking>
    </GestureHandlerRootView>
  );
}

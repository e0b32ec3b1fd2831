import { NavigationBar } from 'expo-navigation-bar';
import { GestureHandlerRootView } from 'react-native-gesture-handler';
import { KeyboardProvider } from 'react-native-keyboard-controller';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import { KeyboardDismissBoundary } from '@/ui/modals/keyboardDismiss';
import { ThemeProvider } from '@/ui/theme/ThemeProvider';
import { useAppFonts } from '@/ui/theme/useAppFonts';
import { AppContent } from './shell/AppContent';

export function App() {
  if (!useAppFonts()) return null;

  return (
    <GestureHandlerRootView>
      <KeyboardProvider statusBarTranslucent navigationBarTranslucent preload={false}>
        <KeyboardDismissBoundary>
          <NavigationBar hidden />
          <SafeAreaProvider>
            <ThemeProvider>
              <AppContent />
            </ThemeProvider>
          </SafeAreaProvider>
        </KeyboardDismissBoundary>
      </KeyboardProvider>
    </GestureHandlerRootView>
  );
}

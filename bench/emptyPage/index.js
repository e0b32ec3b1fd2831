// The yardstick for the app's start: its libraries loaded, and one line of text drawn.
import '@supabase/supabase-js';
import 'react-native-svg';
import { registerRootComponent } from 'expo';
import { createElement } from 'react';
import { GestureHandlerRootView } from 'react-native-gesture-handler';
import Animated from 'react-native-reanimated';

registerRootComponent(() =>
  createElement(
    GestureHandlerRootView,
    null,
    createElement(Animated.Text, { role: 'heading' }, 'Empty page'),
  ),
);

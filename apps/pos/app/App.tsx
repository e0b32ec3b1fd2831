import { GestureHandlerRootView } from 'react-native-gesture-handler';

export function App() {
  return <GestureHandlerRootView />;
}

import { StyleSheet } from 'react-native';

export const generalStyles = StyleSheet.create({
  action: { width: '100%', maxWidth: 220, paddingTop: 10 },
});

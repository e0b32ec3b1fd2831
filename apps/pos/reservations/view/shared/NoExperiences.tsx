import { StyleSheet } from 'react-native';
import { Label } from '@/ui/inputs/FormControls';

/** Stands in for an empty list of experiences. */
export function NoExperiences() {
  return (
    <Label muted align="center" style={styles.text}>
      No active experiences available.
    </Label>
  );
}

const styles = StyleSheet.create({ text: { padding: 24 } });

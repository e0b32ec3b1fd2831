/*
 * Gives the cash and tip steps the shared configuration header, with a "Back" label and room for
 * the top inset.
 */
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { ConfigurationModalHeader } from '@/item-config/view/ConfigurationModalHeader';

export function StepHeader({ title, onBack }: { title: string; onBack(): void }) {
  const { top } = useSafeAreaInsets();
  return <ConfigurationModalHeader title={title} accessibilityLabel="Back" onBack={onBack} topInset={top} />;
}

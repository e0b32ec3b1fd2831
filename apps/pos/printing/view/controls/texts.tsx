/*
 * Sets the text styles of the printing screens as defaults that a caller's props override, except
 * that `Caption` merges a given style with its letter spacing.
 */
import { Text, type TextProps } from '@/ui/Text';

export function Hint(props: TextProps) {
  return <Text size={13} lineHeight={19} color="secondaryText" {...props} />;
}

/** The small capitals above a list. */
export function Caption({ style, ...props }: TextProps) {
  return (
    <Text
      size={12}
      weight="medium"
      color="secondaryText"
      {...props}
      style={[{ letterSpacing: 0.6 }, style]}
    />
  );
}

export function Subheading(props: TextProps) {
  return <Text role="heading" aria-level={2} weight="medium" {...props} />;
}

/*
 * Signs in an account that uses a password instead of a mailed code. The email comes from the
 * earlier step and is shown read-only, so changing it means going back through onBack. The
 * password lives in this component's state alone and is gone once the step unmounts. Success is
 * not handled here, as the gate then replaces the screen.
 */
import { useState } from 'react';
import { View } from 'react-native';
import type { AdminPasswordRequired } from '@/session/data/adminAuthApi';
import { signInWithPassword } from '@/session/data/signIn';
import { PrimaryButton } from '@/ui/buttons/PrimaryButton';
import { TextField } from '@/ui/inputs/TextField';
import { fonts } from '@/ui/theme/fonts';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import { AuthFrame } from '../frame/AuthFrame';
import { AuthLink } from '../frame/AuthLink';
import { useInputFocus } from '../frame/useInputFocus';
import { useSignInRequest } from './useSignInRequest';

interface PasswordStepProps {
  email: string;
  account: AdminPasswordRequired;
  onBack(): void;
}

export function PasswordStep({ email, account, onBack }: PasswordStepProps) {
  const styles = useStyles();
  const { colors } = useTheme();
  const [password, setPassword] = useState('');
  const { busy, send } = useSignInRequest();
  // Spread on the password field only, so the read-only email field does not lift the column when
  // focused.
  const { inputFocused, focusProps } = useInputFocus();
  // Any role other than superadmin is presented as Partner.
  const role = account.role === 'superadmin' ? 'Superadmin' : 'Partner';

  function signIn() {
    // The keyboard's go key calls this without passing the button's disabled state, so an empty
    // password is stopped here as well. The promise can be dropped because send is given the text
    // for a failure notice.
    if (password) void send('Could not sign in.', () => signInWithPassword(email, password));
  }

  // The way back is disabled during a request, so the step is not left while a sign-in is under
  // way.
  return (
    <AuthFrame
      title={`${role} login`}
      description={`Enter the credentials for your ${role.toLowerCase()} account to manage the restaurant.`}
      descriptionMaxWidth={300}
      verticallyCentered
      inputFocused={inputFocused}
      footer={<AuthLink label="Use another email" disabled={busy} onPress={onBack} />}
    >
      <View style={styles.group}>
        <TextField aria-label="Account email address" readOnly value={email} style={styles.field} />
        <TextField
          aria-label="Account password"
          placeholder="Enter your password"
          placeholderTextColor={colors.inputPlaceholder}
          selectionColor={colors.primaryUI}
          secureTextEntry
          autoFocus
          autoComplete="current-password"
          autoCapitalize="none"
          autoCorrect={false}
          enterKeyHint="go"
          editable={!busy}
          value={password}
          onChangeText={setPassword}
          onSubmitEditing={signIn}
          style={[styles.field, styles.divided]}
          {...focusProps}
        />
      </View>
      <PrimaryButton label={busy ? 'Signing in…' : 'Login'} disabled={busy || !password} onPress={signIn} />
    </AuthFrame>
  );
}

/**
 * The group draws the outer border and clips its children to the rounded corners, so the two
 * fields look like one box. The second field adds only the line between them.
 */
const useStyles = themedStyles(({ colors }) => ({
  group: {
    marginBottom: 16,
    overflow: 'hidden',
    borderWidth: 1,
    borderRadius: 11,
    borderColor: colors.inputBorder,
    backgroundColor: colors.inputBackground,
  },
  field: {
    height: 45,
    paddingHorizontal: 14,
    fontFamily: fonts.regular,
    fontSize: 14,
    color: colors.primaryText,
  },
  divided: { borderTopWidth: 1, borderTopColor: colors.primaryBorder },
}));

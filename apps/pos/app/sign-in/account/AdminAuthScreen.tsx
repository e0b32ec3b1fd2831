import { useState } from 'react';
import type { AdminLoginChallenge, AdminPasswordRequired } from '@/session/data/adminAuthApi';
import { CodeStep } from './CodeStep';
import { EmailStep } from './EmailStep';
import { PasswordStep } from './PasswordStep';

/** Signs the device in. Success is the session's to tell: the gate then replaces this screen. */
export function AdminAuthScreen() {
  const [email, setEmail] = useState('');
  const [nextStep, setNextStep] = useState<AdminLoginChallenge | AdminPasswordRequired | null>(null);
  const backToEmail = () => setNextStep(null);

  if (!nextStep) return <EmailStep email={email} onChangeEmail={setEmail} onStarted={setNextStep} />;
  if ('method' in nextStep) return <PasswordStep email={email} account={nextStep} onBack={backToEmail} />;
  return <CodeStep firstChallenge={nextStep} onBack={backToEmail} />;
}

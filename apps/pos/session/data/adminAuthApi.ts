import { readWebApi, webApiUrl } from '@/backend/webApi';
import { withWholeAnswer } from '@/backend/wholeAnswer';
import { isRecord } from '@/lib/json';
import { withDeadline } from '@/lib/withDeadline';
import { deviceFetch } from '@/platform/network';
import { type AdminContext, type DelegateRole, isDelegateRole } from '../model/account';

const LIMIT_MS = 15_000;

export interface AdminSession extends AdminContext {
  session: { accessToken: string; refreshToken: string };
}

export interface AdminLoginChallenge {
  challenge: string;
  destination: string;
  deliveryChannel: 'sms' | 'email';
  retryAfterSeconds: number;
}

export interface AdminPasswordRequired {
  method: 'password';
  role: DelegateRole;
}

const unreachable = () => new Error('Korvel could not be reached. Check your connection and try again.');

async function request(step: string, { body, token }: { body?: object; token?: string }): Promise<unknown> {
  const url = webApiUrl(`/api/pos-auth/${step}`);
  const send = (signal: AbortSignal) =>
    withWholeAnswer(deviceFetch)(url, {
      method: body ? 'POST' : 'GET',
      headers: { 'Content-Type': 'application/json', ...(token && { Authorization: `Bearer ${token}` }) },
      body: body && JSON.stringify(body),
      signal,
    });
  const response = await withDeadline(send, {
    limitMs: LIMIT_MS,
    timedOut: unreachable,
    cancelled: unreachable,
  }).catch(() => Promise.reject(unreachable()));
  if (response.ok) return response.json().catch(() => ({}));
  return readWebApi(response, 'The request could not be completed.');
}

const isSession = (answer: unknown): answer is AdminSession => isRecord(answer) && 'session' in answer;

const isContext = (answer: unknown): answer is AdminContext => isRecord(answer) && 'admin' in answer;

const isPasswordRequired = (answer: unknown): answer is AdminPasswordRequired =>
  isRecord(answer) && answer.method === 'password' && isDelegateRole(answer.role);

const isChallenge = (answer: unknown): answer is AdminLoginChallenge =>
  isRecord(answer) &&
  typeof answer.challenge === 'string' &&
  typeof answer.destination === 'string' &&
  answer.destination !== '' &&
  (answer.deliveryChannel === 'sms' || answer.deliveryChannel === 'email');

const unreadable = () => new Error('The login response could not be read. Restart Korvel and try again.');

async function requestSession(step: string, body: object): Promise<AdminSession> {
  const answer = await request(step, { body });
  if (!isSession(answer)) throw unreadable();
  return answer;
}

export async function startAdminLogin(
  email: string,
): Promise<AdminSession | AdminPasswordRequired | AdminLoginChallenge> {
  const answer = await request('start', { body: { email } });
  if (isSession(answer) || isPasswordRequired(answer) || isChallenge(answer)) return answer;
  throw unreadable();
}

export async function resendAdminCode(challenge: string): Promise<AdminLoginChallenge> {
  const answer = await request('resend', { body: { challenge } });
  if (!isChallenge(answer)) throw unreadable();
  return answer;
}

export const verifyAdminCode = (challenge: string, code: string) =>
  requestSession('verify', { challenge, code });

export const signInAdminPassword = (email: string, password: string) =>
  requestSession('password', { email, password });

export async function loadAdminContext(accessToken: string): Promise<AdminContext> {
  const answer = await request('context', { token: accessToken });
  if (!isContext(answer)) throw unreachable();
  return answer;
}

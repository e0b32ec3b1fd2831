import type { SupabaseClient } from '@supabase/supabase-js';
import { onTestFinished } from 'vitest';

export interface HeardChange {
  table: string;
  eventType: string;
  new: Record<string, unknown>;
  old: Record<string, unknown>;
}

/** Once subscribed, a list that fills with the table's changes until the test ends. A refusal is thrown. */
export async function watchTable(client: SupabaseClient, table: string, filter?: string) {
  const heard: HeardChange[] = [];
  await client.realtime.setAuth();
  const channel = client
    .channel(crypto.randomUUID())
    .on('postgres_changes', { event: '*', schema: 'public', table, filter }, (change) => heard.push(change));
  onTestFinished(async () => void (await client.removeChannel(channel)));
  await new Promise<void>((resolve, reject) => {
    channel.subscribe((status, error) => (status === 'SUBSCRIBED' ? resolve() : reject(error)));
  });
  return heard;
}

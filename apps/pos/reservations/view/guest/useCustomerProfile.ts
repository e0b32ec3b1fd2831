import { useState } from 'react';
import { Linking } from 'react-native';
import { showFailure, showNotices } from '@/ui/notices/showNotices';
import { useBackgroundRead } from '@/ui/useBackgroundRead';
import { useBusyAction } from '@/ui/useBusyAction';
import { loadCustomerProfile, membershipCardUrl, saveCustomerGroup } from '../../data/customerProfileApi';
import type { CustomerGroup } from '../../model/booking';
import type { CustomerProfile } from '../../model/guest/customerProfile';

export interface ProfileSubject {
  restaurantId: string;
  customerId: string;
  onGroupChange?(group: CustomerGroup): void;
}

const reportFailure = (error: unknown) => showFailure('Customer action failed', error);

export function useCustomerProfile({ restaurantId, customerId, onGroupChange }: ProfileSubject) {
  const [reloads, setReloads] = useState(0);
  const { value: profile, failed } = useBackgroundRead({
    question: [restaurantId, customerId, reloads],
    read: (signal) => loadCustomerProfile(restaurantId, customerId, signal),
    onFailure: (error) => showFailure('Customer unavailable', error),
  });
  // Tied to the profile that it was saved on, so that the next load speaks for itself.
  const [saved, setSaved] = useState<{ on?: CustomerProfile; group: CustomerGroup }>();
  const { busy, run } = useBusyAction();

  async function saveGroup(group: CustomerGroup) {
    await saveCustomerGroup(restaurantId, customerId, group);
    setSaved({ on: profile, group });
    onGroupChange?.(group);
    showNotices([{ kind: 'success', title: 'Customer group saved', message: '' }]);
  }
  const openCard = async () => Linking.openURL(await membershipCardUrl(restaurantId, customerId));

  return {
    profile,
    failed,
    busy,
    savedGroup: saved?.on === profile ? saved?.group : undefined,
    reload: () => setReloads((count) => count + 1),
    changeGroup: (group: CustomerGroup) => run(() => saveGroup(group), reportFailure),
    openCard: () => run(openCard, reportFailure),
  };
}

// @vitest-environment jsdom
import { fireEvent, screen } from '@testing-library/react';
import { SafeAreaInsetsContext } from 'react-native-safe-area-context';
import { expect, it, vi } from 'vitest';
import { snapshotOf } from '@/menu/testing/menuFixtures';
import { showNotices } from '@/ui/notices/showNotices';
import { renderUi } from '@/ui/testing/renderUi';
import { buildConfigurableItems } from '../../model/buildConfigurableItems';
import { TweakEditor } from './TweakEditor';

it('shows a table’s call, which staff could read nowhere else while they configure a dish', async () => {
  const itemsById = buildConfigurableItems(snapshotOf());
  const item = itemsById.get('Classic burger');
  const lead = vi.fn();
  showNotices([{ kind: 'info', background: true, title: 'Staff needed', onPress: lead }]);
  renderUi(
    <SafeAreaInsetsContext value={{ top: 0, right: 0, bottom: 0, left: 0 }}>
      <TweakEditor item={item!} itemsById={itemsById} currency="GBP" onAdd={() => {}} onClose={() => {}} />
    </SafeAreaInsetsContext>,
  );
  fireEvent.click(screen.getByText('Staff needed'));
  expect(lead, 'away from a half-chosen dish').not.toHaveBeenCalled();
});

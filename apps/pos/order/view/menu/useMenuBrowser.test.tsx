// @vitest-environment jsdom
import { renderHook } from '@testing-library/react';
import { expect, it } from 'vitest';
import { createStore } from '@/lib/store';
import { getMenuViews, type MenuView } from '@/menu/model/menuViews';
import { snapshotOf } from '@/menu/testing/menuFixtures';
import { INITIAL_FACTS } from '../../data/desk/deskState';
import type { OrderDesk } from '../../data/desk/orderDesk';
import { createOrderDialogs } from '../dialogs/orderDialogs';
import { useMenuBrowser } from './useMenuBrowser';

it('stays on its category, though the back office has put another before it', () => {
  const menuOf = (...titles: string[]) => {
    const snapshot = snapshotOf({ categories: titles.map((title) => ({ title, items: [] })) });
    return { snapshot, menus: getMenuViews(snapshot) as [MenuView] };
  };
  const desk = { state: createStore(INITIAL_FACTS) } as unknown as OrderDesk;
  const { result, rerender } = renderHook(
    (menu) => useMenuBrowser(menu, desk, createOrderDialogs(), null).shownCategoryId,
    { initialProps: menuOf('Starters') },
  );
  rerender(menuOf('Specials', 'Starters'));
  expect(result.current).toBe('Starters');
});

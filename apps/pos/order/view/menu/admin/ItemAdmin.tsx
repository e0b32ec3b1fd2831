import { useState } from 'react';
import type { LiveMenu } from '@/menu/data/liveMenu';
import type { ConfigurableItem } from '@/menu/model/configurableItem';
import type { ItemView } from '@/menu/model/menuViews';
import { type ItemEditTarget, ItemFieldSheet } from './ItemFieldSheet';
import { ItemActionMenu, ItemPriceChoiceMenu } from './itemMenus';

interface ItemAdminProps {
  menu: LiveMenu;
  item: ItemView;
  configurable: ConfigurableItem | undefined;
  onAvailabilityToggle(): void;
  onArrange(): void;
  onClose(): void;
}

/** What a long press on a card leads to: its menu, then perhaps a choice of variation, then the sheet. */
export function ItemAdmin({ menu, configurable, ...actions }: ItemAdminProps) {
  const { item, onClose } = actions;
  const [step, setStep] = useState<'actions' | 'priceChoice' | ItemEditTarget>('actions');
  const choices = (configurable?.variationGroups ?? []).flatMap((group) =>
    group.options.map((option) => ({ ...option, title: `${group.title} · ${option.title}` })),
  );

  if (step === 'actions') {
    return (
      <ItemActionMenu
        {...actions}
        onEditName={() => setStep({ field: 'name' })}
        onEditPrice={() => setStep(choices.length > 0 ? 'priceChoice' : { field: 'price' })}
      />
    );
  }
  if (step === 'priceChoice') {
    return (
      <ItemPriceChoiceMenu
        choices={choices}
        onSelect={(variation) => setStep({ field: 'price', variation })}
        onClose={onClose}
      />
    );
  }
  return <ItemFieldSheet {...step} menu={menu} item={item} onClose={onClose} />;
}

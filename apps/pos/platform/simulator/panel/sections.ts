import type { ComponentType } from 'react';
import { BackOfficeSection } from './BackOfficeSection';
import { CardProviderSection } from './CardProviderSection';
import { CustomerScreenSection } from './CustomerScreenSection';
import { MessagesSection } from './MessagesSection';
import { OnlineOrdersSection } from './OnlineOrdersSection';
import { PaymentLinksSection } from './PaymentLinksSection';
import { PhoneSection } from './PhoneSection';
import { PrintersSection } from './PrintersSection';
import { TableGuestsSection } from './TableGuestsSection';
import { TabletSection } from './TabletSection';
import { UpdatesSection } from './UpdatesSection';

/** The panel from top to bottom. A section is mounted only while it is open. */
export const SECTIONS: { title: string; Content: ComponentType }[] = [
  { title: 'Messages', Content: MessagesSection },
  { title: 'Online orders', Content: OnlineOrdersSection },
  { title: 'Tables', Content: TableGuestsSection },
  { title: 'Payment links', Content: PaymentLinksSection },
  { title: 'Phone', Content: PhoneSection },
  { title: 'Customer screen', Content: CustomerScreenSection },
  { title: 'Tablet', Content: TabletSection },
  { title: 'Card provider', Content: CardProviderSection },
  { title: 'Back office', Content: BackOfficeSection },
  { title: 'Printers', Content: PrintersSection },
  { title: 'Updates', Content: UpdatesSection },
];

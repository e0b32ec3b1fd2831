/*
 * Assembles a card from header, items and footer inside a frame that handles fading. The face is
 * derived once from the order and shared by the parts, so they agree on its state.
 */
import { memo, useState } from 'react';
import { ticketFace } from '../../model/ticketFace';
import { KitchenTicket } from './KitchenTicket';
import { TicketFooter } from './TicketFooter';
import { TicketHeader } from './TicketHeader';
import { TicketItems } from './TicketItems';
import type { TicketCardProps } from './ticketProps';

/** One kitchen ticket, or one draft, on a card of fixed size. */
export const TicketCard = memo(function TicketCard(props: TicketCardProps) {
  const { order, cardWidth, cardHeight, urgent = false, focused = false } = props;
  // Set by the items and read by the footer, which offers to show everything instead of completing
  // the ticket.
  const [overflows, setOverflows] = useState(false);
  const face = ticketFace(order, urgent);
  // Face and focused follow the spread, so a missing focused reaches the parts as false.
  const parts = { ...props, face, focused };

  return (
    <KitchenTicket
      label={face.title}
      width={cardWidth}
      height={cardHeight}
      fadingUntil={face.fading ? order.completedAt : null}
      awaitingSave={face.awaitingSave}
      focused={focused}
    >
      <TicketHeader {...parts} />
      <TicketItems {...parts} onOverflow={setOverflows} />
      <TicketFooter {...parts} overflows={overflows} />
    </KitchenTicket>
  );
});

/** Names a bill by its tickets: tabs, or an order that was placed online. They may move to another table meanwhile. */
export const billIdOf = (ticketIds: string[]): string => ticketIds.join();

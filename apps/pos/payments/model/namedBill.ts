/** What staff know a bill as, and its tickets: tabs, or an order that was placed online. They may move to another table. */
export type NamedBill = { name: string; ticketIds: string[] };

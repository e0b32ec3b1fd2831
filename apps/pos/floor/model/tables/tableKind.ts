import type { FloorTable } from '../floorRecords';
import { seatingId } from './seating';

/** Tables of one kind differ only in name, place and turn. A room has many tables, but few kinds. */
export function tableKind(table: FloorTable): string {
  const { shape, width, height, seats_top, seats_right, seats_bottom, seats_left } = table;
  return [shape, width, height, seatingId(table), seats_top, seats_right, seats_bottom, seats_left].join();
}

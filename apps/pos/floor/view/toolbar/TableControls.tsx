import { useMemo, useState } from 'react';
import { SvgXml } from 'react-native-svg';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';
import { LayoutWheel } from '@/ui/wheels/LayoutWheel';
import { type FloorTable, MAX_LABEL_NUMBER } from '../../model/floorRecords';
import { seatingId } from '../../model/tables/seating';
import { arrangements, circularArrangements } from '../../model/tables/seatingArrangements';
import { seatingIcons } from '../../model/tables/seatingIcons';
import { labelParts } from '../../model/tables/tableLabels';
import { Reveal } from './Reveal';
import { Divider, useToolbarGap, useToolbarWords } from './toolbarParts';

const LETTERS = [...'ABCDEFGHIJKLMNOPQRSTUVWXYZ'];
const NUMBERS = Array.from({ length: MAX_LABEL_NUMBER }, (_, index) => String(index + 1));

export interface TableControlsProps {
  table: FloorTable | undefined;
  disabled: boolean;
  onLabel(tableId: string, letter: string, number: number): void;
  onSeating(tableId: string, arrangementId: string): void;
}

function SeatingIcon({ id }: { id: string }) {
  const { colors } = useTheme();
  return <SvgXml xml={seatingIcons.get(id) ?? null} width={22} height={22} color={colors.primaryText} />;
}

const renderSeating = (id: string) => <SeatingIcon id={id} />;

const renderText = (value: string) => (
  <Text size={16} weight="medium" numberOfLines={1}>
    {value}
  </Text>
);

function Wheels({ table, disabled, onLabel, onSeating }: TableControlsProps & { table: FloorTable }) {
  const { prefix, number } = labelParts(table);
  const letters = useMemo(() => (LETTERS.includes(prefix) ? LETTERS : [prefix, ...LETTERS]), [prefix]);
  const seatings = table.shape === 'circle' ? circularArrangements : arrangements;
  const seating = seatingId(table);
  const hasWords = useToolbarWords();
  return (
    <>
      {hasWords && <Text color="secondaryText">Label</Text>}
      <LayoutWheel
        label="Table letter"
        values={letters}
        value={prefix}
        renderValue={renderText}
        disabled={disabled}
        onChange={(letter) => onLabel(table.id, letter, number)}
      />
      <Text color="secondaryText">#</Text>
      <LayoutWheel
        label="Table number"
        values={NUMBERS}
        value={String(number)}
        renderValue={renderText}
        disabled={disabled}
        onChange={(chosen) => onLabel(table.id, prefix, Number(chosen))}
      />
      <Divider />
      {hasWords && <Text color="secondaryText">Seating</Text>}
      <LayoutWheel
        key={table.shape}
        horizontal
        label="Seating arrangement"
        values={seatings.map(({ id }) => id)}
        value={seating}
        valueText={seatings.find(({ id }) => id === seating)?.label}
        renderValue={renderSeating}
        disabled={disabled}
        onChange={(id) => onSeating(table.id, id)}
      />
    </>
  );
}

/** The wheels of the selected table. They go on showing the last one while they fade out. */
export function TableControls({ table, disabled, ...changes }: TableControlsProps) {
  const gap = useToolbarGap();
  const [last, setLast] = useState(table);
  if (table && table !== last) setLast(table);
  return (
    <Reveal shown={!!table} disabled={disabled} style={[layout.row, { gap }]}>
      {last && <Wheels key={last.id} table={last} disabled={disabled || !table} {...changes} />}
    </Reveal>
  );
}

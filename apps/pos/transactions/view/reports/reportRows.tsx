/*
 * Supplies the building blocks of the report view: titled sections, notes, rows with one amount
 * and rows split into card, cash and total. `AmountRow` receives finished text, whereas `SplitRow`
 * receives raw figures and the snapshot to format them with. Column headings and split rows share
 * their column styles and the list of titles, which is what keeps them aligned.
 */
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { figureText, type Split, totalOf } from '@/printing/model/reports/reportFigures';
import type { ReportSnapshot } from '@/printing/model/reports/savedReport';
import { layout } from '@/ui/layout';
import { SmallText, Text, type TextProps } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTransactionStyles } from '../controls/transactionStyles';

interface RowLook {
  label: string;
  bold?: boolean;
  positive?: boolean;
  indent?: boolean;
}

const SIZE = 14;
/** The characters that a column has room for. Longer figures are written smaller. */
const FULL_SIZE_FIGURE = 14;

/**
 * Used for label and figure alike, so a bold or positive row looks the same across its width.
 */
const faceOf = ({ bold, positive }: RowLook): TextProps => ({
  size: SIZE,
  weight: bold ? 'medium' : 'regular',
  color: positive ? 'positiveColor' : 'primaryText',
});

export function ReportSection({ title, children }: { title: string; children: ReactNode }) {
  const styles = useStyles();
  return (
    <View style={styles.section}>
      <Text role="heading" weight="medium" style={styles.title}>
        {title}
      </Text>
      {children}
    </View>
  );
}

export function Note({ children }: { children: string }) {
  return (
    <SmallText lineHeight={20} style={useStyles().note}>
      {children}
    </SmallText>
  );
}

/**
 * Whatever is not `value` is gathered into `look`, from which the label and both text styles are
 * taken.
 */
export function AmountRow({ value, ...look }: RowLook & { value: string }) {
  const styles = useStyles();
  const shared = useTransactionStyles();
  return (
    <View role="row" style={[layout.row, styles.amountRow]}>
      <Text {...faceOf(look)} style={[layout.fill, look.indent && styles.indented]}>
        {look.label}
      </Text>
      <Text {...faceOf(look)} style={shared.figures}>
        {value}
      </Text>
    </View>
  );
}

/**
 * The order is fixed by `SplitRow`, which emits its cells as card, cash and total and takes their
 * keys from here by index.
 */
const COLUMN_TITLES = ['Card', 'Cash', 'Total'];

/**
 * Without `first` the leading cell is blank but still takes its width, so the titles stay above
 * their figures. Index 0 is falsy and so gets the label style. The titles are keys too, so `first`
 * must not repeat one of them.
 */
export function ColumnHeadings({ first = '' }: { first?: string }) {
  const styles = useStyles();
  const shared = useTransactionStyles();
  return (
    <View role="row" style={[shared.tableRow, styles.headings]}>
      {[first, ...COLUMN_TITLES].map((title, index) => (
        <Text
          key={title}
          size={13}
          weight="medium"
          style={[shared.headerText, index ? styles.cell : styles.label]}
        >
          {title}
        </Text>
      ))}
    </View>
  );
}

/**
 * The total is worked out here from the card and cash amounts, so callers never pass one. `size`
 * has to follow the spread of `faceOf`, which sets a size as well. Up to 14 characters the figure
 * keeps size 14, while 20 characters give 14 * 14 / 20 = 9.8.
 */
export function SplitRow({ snapshot, ...line }: RowLook & Split & { snapshot: ReportSnapshot }) {
  const styles = useStyles();
  const shared = useTransactionStyles();
  return (
    <View role="row" style={[shared.tableRow, styles.splitRow]}>
      <View style={styles.label}>
        <Text {...faceOf(line)} style={line.indent && styles.indented}>
          {line.label}
        </Text>
      </View>
      {[line.card, line.cash, totalOf(line)]
        .map((amount) => figureText(amount, snapshot))
        .map((text, index) => (
          <Text
            key={COLUMN_TITLES[index]}
            {...faceOf(line)}
            size={SIZE * Math.min(1, FULL_SIZE_FIGURE / text.length)}
            style={[styles.cell, shared.figures]}
          >
            {text}
          </Text>
        ))}
    </View>
  );
}

/**
 * `label` and `cell` divide a row as 1.8 to 1 to 1 to 1, so the label gets 1.8 / 4.8 = 37.5% of
 * the space shared out. Changing either moves headings and figures together.
 */
const useStyles = themedStyles(({ colors }) => ({
  section: { paddingTop: 14, borderTopWidth: 1, borderColor: colors.elevatedDivider },
  title: { marginBottom: 4 },
  note: { paddingVertical: 4 },
  amountRow: { gap: 12, paddingVertical: 5 },
  indented: { marginLeft: 12 },
  headings: { minHeight: 36 },
  splitRow: { minHeight: 40 },
  label: { flex: 1.8 },
  cell: { flex: 1, textAlign: 'right' },
}));

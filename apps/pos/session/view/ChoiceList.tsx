import { ScrollView, View } from 'react-native';
import { Pressable } from '@/ui/buttons/Pressable';
import { RadioButton } from '@/ui/inputs/RadioButton';
import { SmallText, Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import type { Choice } from '../model/locationChoices';

const ROW_HEIGHT = 65;
const ROWS_IN_VIEW = 6;

interface ChoiceListProps {
  choices: Choice[];
  chosenId: string | undefined;
  disabled: boolean;
  /** Without a frame of its own, for a panel that has one. */
  bare?: boolean;
  onChoose(id: string): void;
}

export function ChoiceList({ choices, chosenId, disabled, bare = false, onChoose }: ChoiceListProps) {
  const styles = useStyles();
  const height = Math.min(choices.length, ROWS_IN_VIEW) * ROW_HEIGHT + 2;
  return (
    <ScrollView
      role="radiogroup"
      bounces={false}
      keyboardShouldPersistTaps="handled"
      showsVerticalScrollIndicator={choices.length > ROWS_IN_VIEW}
      style={[styles.list, !bare && styles.framed, { height }]}
    >
      {choices.map(({ id, name, description, label = name }, index) => (
        <Pressable
          key={id}
          role="radio"
          aria-label={label}
          aria-checked={id === chosenId}
          disabled={disabled}
          onPress={() => onChoose(id)}
          style={[styles.row, index < choices.length - 1 && styles.divided]}
        >
          <RadioButton selected={id === chosenId} />
          <View style={styles.texts}>
            <Text weight="medium" lineHeight={19} numberOfLines={1}>
              {name}
            </Text>
            <SmallText lineHeight={18} numberOfLines={1}>
              {description}
            </SmallText>
          </View>
        </Pressable>
      ))}
    </ScrollView>
  );
}

const useStyles = themedStyles(({ colors }) => ({
  list: { flexGrow: 0 },
  framed: {
    borderWidth: 1,
    borderRadius: 11,
    borderColor: colors.inputBorder,
    backgroundColor: colors.inputBackground,
  },
  row: { height: ROW_HEIGHT, paddingHorizontal: 17, flexDirection: 'row', alignItems: 'center', gap: 14 },
  divided: { borderBottomWidth: 1, borderBottomColor: colors.primaryBorder },
  texts: { flex: 1, gap: 3 },
}));

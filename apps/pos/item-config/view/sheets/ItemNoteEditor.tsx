import { useRef, useState } from 'react';
import { Keyboard, type KeyboardTypeOptions, View } from 'react-native';
import { TextField } from '@/ui/inputs/TextField';
import { layout } from '@/ui/layout';
import { KeyboardPreservingView } from '@/ui/modals/keyboardDismiss';
import { fonts } from '@/ui/theme/fonts';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import { useSlide } from '../useSlide';
import { SheetButton } from './SheetButton';
import { TopSheet } from './TopSheet';
import { useHeightAboveKeyboard } from './useHeightAboveKeyboard';

interface NoteSheetProps {
  initialValue: string;
  /** Gets the trimmed text. The sheet stays open when it answers false or fails; it reports nothing itself. */
  onSave(text: string): unknown;
  onClose(): void;
  title?: string;
  placeholder?: string;
  saveLabel?: string;
  keyboardType?: KeyboardTypeOptions;
  /** The caller's save is running. */
  busy?: boolean;
}

function NoteSheet({
  initialValue,
  onSave,
  onClose,
  title = 'Add note',
  placeholder = 'Add note',
  saveLabel = 'Add note',
  keyboardType = 'default',
  busy = false,
}: NoteSheetProps) {
  const { colors } = useTheme();
  const styles = useStyles();
  const [text, setText] = useState(initialValue);
  const slide = useSlide();
  const height = useHeightAboveKeyboard(slide);

  const isClosed = useRef(false);

  function close() {
    // A save that ends after staff have gone back must not close what they have opened since.
    if (isClosed.current) return;
    isClosed.current = true;
    Keyboard.dismiss();
    onClose();
  }

  async function save() {
    try {
      if ((await onSave(text.trim())) !== false) close();
    } catch {
      // The text stays, to be saved again.
    }
  }

  return (
    <TopSheet
      slide={slide}
      title={title}
      label="Add a note to this item"
      closeLabel={`Close ${title.toLowerCase()}`}
      style={height}
      onDismiss={() => busy || close()}
    >
      <View style={styles.middle}>
        <TextField
          autoFocus
          aria-label={title}
          value={text}
          onChangeText={setText}
          readOnly={busy}
          keyboardType={keyboardType}
          placeholder={placeholder}
          placeholderTextColor={colors.secondaryText}
          cursorColor={colors.primaryButton}
          allowFontScaling={false}
          style={styles.field}
        />
      </View>
      {/* Were the keyboard to hide at the touch, the button would slide out from under the finger. */}
      <KeyboardPreservingView style={[layout.row, styles.footer]}>
        <SheetButton label={busy ? 'Saving…' : saveLabel} disabled={busy} onPress={save} />
      </KeyboardPreservingView>
    </TopSheet>
  );
}

/** The app's one-line text sheet: notes, promotion codes, an item's name or price. */
export function ItemNoteEditor({ visible, ...sheet }: NoteSheetProps & { visible: boolean }) {
  return visible && <NoteSheet {...sheet} />;
}

const useStyles = themedStyles(({ colors }) => ({
  middle: { flex: 1, justifyContent: 'center', paddingHorizontal: 32 },
  field: {
    height: 90,
    paddingVertical: 0,
    fontFamily: fonts.regular,
    fontSize: 50,
    textAlign: 'center',
    color: colors.primaryText,
  },
  footer: { height: 70, justifyContent: 'flex-end', paddingHorizontal: 16 },
}));

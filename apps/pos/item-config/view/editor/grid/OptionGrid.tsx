import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react';
import { type ScrollView, View } from 'react-native';
import Animated, { useAnimatedStyle } from 'react-native-reanimated';
import { DragScrollView } from '@/platform/scrolling';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { useGliding } from '@/ui/useGliding';
import {
  columnWidth,
  type EditorColumn,
  type EditorLayout,
  stageColumns,
} from '../../../model/editor/editorLayout';
import type { Editor } from '../useEditorState';
import { OptionColumn } from './OptionColumn';

interface OptionGridProps {
  editor: Editor;
  measures: EditorLayout;
}

const SPARE_COLUMNS = 2;
const EMPTY_TEXTS = {
  tweaks: 'No modifier options are available for this item.',
  modifiers: 'No modifier groups are available for this item.',
};

function FadingIn({ children }: { children: ReactNode }) {
  const opacity = useGliding(1, { duration: 180 }, 0);
  const fade = useAnimatedStyle(() => ({ opacity: opacity.value }));
  return <Animated.View style={[layout.fill, fade]}>{children}</Animated.View>;
}

/** Draws only the columns in view and two on either side. */
function ColumnScroller({
  editor,
  measures,
  columns,
  width,
}: OptionGridProps & { columns: EditorColumn[]; width: number }) {
  const [firstInView, setFirstInView] = useState(0);
  const endOfView = firstInView + Math.ceil(measures.gridWidth / width);
  const isNear = (index: number) => index >= firstInView - SPARE_COLUMNS && index < endOfView + SPARE_COLUMNS;

  const { soughtGroup } = editor.state;
  const scroller = useRef<ScrollView>(null);
  const bringIntoView = useEffectEvent((groupId: string) =>
    scroller.current?.scrollTo({ x: width * columns.findIndex(({ group }) => group.id === groupId) }),
  );
  useEffect(() => {
    if (soughtGroup) bringIntoView(soughtGroup.id);
  }, [soughtGroup]);

  return (
    <DragScrollView
      ref={scroller}
      horizontal
      snapToInterval={width}
      decelerationRate="fast"
      overScrollMode="never"
      showsHorizontalScrollIndicator={false}
      scrollEventThrottle={64}
      onScroll={({ nativeEvent }) =>
        setFirstInView(Math.max(0, Math.floor(nativeEvent.contentOffset.x / width)))
      }
      // The last column can be scrolled out from under the summary panel.
      contentContainerStyle={{ paddingRight: measures.summaryWidth }}
    >
      {columns.map((column, index) => (
        <View key={column.key} style={{ width }}>
          {isNear(index) && <OptionColumn editor={editor} measures={measures} column={column} />}
        </View>
      ))}
    </DragScrollView>
  );
}

export function OptionGrid({ editor, measures }: OptionGridProps) {
  const { stage } = editor.state;
  const columns = stageColumns(editor.state, measures);
  const width = columnWidth(stage, columns.length, measures.gridWidth);
  // A keyword that offers other options starts the grid again at its first column.
  const offered = columns.flatMap((column) => (column.kind === 'quick' ? column.options : []));
  const gridKey = `${width} ${offered.map((option) => option.assignmentId)}`;

  return (
    <FadingIn key={stage}>
      {columns.length > 0 ? (
        <ColumnScroller key={gridKey} editor={editor} measures={measures} columns={columns} width={width} />
      ) : (
        <View style={[layout.fill, layout.centered, { width }]}>
          <Text color="secondaryText">{EMPTY_TEXTS[stage]}</Text>
        </View>
      )}
    </FadingIn>
  );
}

import { StyleSheet, View } from 'react-native';
import type { FloorPlan } from '@/floor/data/plan/floorPlan';
import { displayedRoom } from '@/floor/data/plan/floorPlanState';
import { findShape } from '@/floor/model/floorRecords';
import { FloorCanvas } from '@/floor/view/canvas/FloorCanvas';
import type { FloorServiceProps } from '@/floor/view/canvas/floorCanvasProps';
import { useStore } from '@/lib/useStore';
import { Action } from '@/ui/buttons/Action';
import { LoadingIndicator } from '@/ui/LoadingIndicator';
import { layout } from '@/ui/layout';
import { showNotices } from '@/ui/notices/showNotices';
import { OfflineState } from '@/ui/OfflineState';
import { useScreenVisible } from '@/ui/screens/screenVisibility';
import { Text } from '@/ui/Text';
import { usePosOffline } from '@/ui/usePosOffline';

/** What table service puts on the floor, and what its taps do. None of it applies in the editor. */
export interface FloorService extends FloorServiceProps {
  onSelect(tableId: string): void;
  disabled?: boolean;
}

const showPrompt = (title: string) => showNotices([{ kind: 'info', title, message: '' }]);

function NoRoom({ plan }: { plan: FloorPlan }) {
  const { rooms, roomsLoaded, busy } = useStore(plan.store);
  const hasRooms = rooms.length > 0;
  return (
    <View style={[layout.fill, layout.centered, styles.noRoom]}>
      <Text color="secondaryText">
        {roomsLoaded && !hasRooms
          ? 'Create a room to start planning your floor.'
          : 'The room could not be loaded.'}
      </Text>
      {!roomsLoaded && <Action label="Retry room list" onPress={plan.reloadRooms} />}
      {roomsLoaded && hasRooms && <Action label="Retry room" onPress={plan.reloadRoom} />}
      {roomsLoaded && !hasRooms && <Action label="Create room" disabled={busy} onPress={plan.createRoom} />}
    </View>
  );
}

/** The selected room on its canvas, in service or in the editor, or the reason why there is none. */
export function RoomContent({ plan, service }: { plan: FloorPlan; service: FloorService }) {
  const state = useStore(plan.store);
  const offline = usePosOffline();
  const visible = useScreenVisible();
  const room = displayedRoom(state);
  const { editing, selectedId } = state;
  const { editor } = plan;

  if (!room && offline) return <OfflineState />;
  if (state.loading) return <LoadingIndicator style={layout.fill} />;
  if (!room) return <NoRoom plan={plan} />;
  return (
    <FloorCanvas
      key={room.id}
      {...(editing ? { onSelect: plan.select } : service)}
      room={room}
      selectedId={selectedId}
      disabled={state.busy || state.discardAsked || !visible || service.disabled}
      initialCamera={plan.camera()}
      onCamera={plan.storeCamera}
      editing={editing}
      showZoomControls={editing}
      editShapePoints={editing && findShape(room, selectedId) !== undefined}
      tool={state.tool}
      drawingCommand={state.drawingCommand}
      onChange={editor.changeRoom}
      onTool={editor.setTool}
      onAddTable={editor.addTableAt}
      onDrawingChange={editor.setDrawing}
      onDrawingPrompt={showPrompt}
      onPointSelectionChange={editor.setSelectedPointCount}
      onSaveDrawing={editor.saveDrawing}
    />
  );
}

const styles = StyleSheet.create({ noRoom: { gap: 16 } });

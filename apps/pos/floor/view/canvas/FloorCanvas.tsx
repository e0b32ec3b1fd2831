/*
 * Shows a room on a drawing surface and joins it to touch, an info line and optional zoom
 * controls. The hooks form a chain: props give the camera and the editor state, these give the
 * scene, and scene and camera together give the live scene that both the layers and the gestures
 * use. The zoom controls skip the editor and move the camera directly.
 */
import { memo, useState, useSyncExternalStore } from 'react';
import { StyleSheet, View } from 'react-native';
import { GestureDetector } from 'react-native-gesture-handler';
import { HOME_CAMERA, zoomBy } from '@/lib/camera';
import { isAppActive, onAppStateChange } from '@/platform/appState';
import { layout } from '@/ui/layout';
import { useScreenVisible } from '@/ui/screens/screenVisibility';
import { Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';
import { useMeasuredSize } from '@/ui/useMeasuredSize';
import { infoLine } from '../../model/canvas/infoLine';
import { fitRoom } from '../../model/roomCamera';
import { floorPalettes } from '../drawing/floorPalette';
import { TrackedCanvas } from '../drawing/TrackedCanvas';
import { CanvasControls } from './CanvasControls';
import type { FloorCanvasProps } from './floorCanvasProps';
import { useCanvasGestures } from './gestures/useCanvasGestures';
import { FloorLayers } from './layers/FloorLayers';
import { useCanvasCamera } from './useCanvasCamera';
import { useCanvasEditor } from './useCanvasEditor';
import { useCanvasScene, useLiveScene } from './useLiveScene';

const CANVAS_LABEL = 'Room canvas. Tap tables to select and cycle editing tools. Pinch to zoom.';

/** One room, to look at or to edit. Give each room a canvas of its own: the camera is read only once. */
export const FloorCanvas = memo(function FloorCanvas(props: FloorCanvasProps) {
  // With a room alone, the canvas is for looking at, takes touches and has its zoom controls.
  const { room, editing = false, disabled = false, showZoomControls = true } = props;
  const { mode } = useTheme();
  const palette = floorPalettes[mode];
  const [size, onLayout] = useMeasuredSize();
  // A drawing surface holds on to the GPU, so there is one only while it can be seen.
  const inForeground = useSyncExternalStore(onAppStateChange, isAppActive);
  // `useScreenVisible` has to stay first: `&&` skips what follows a false value, and a hook
  // skipped in some renders breaks React's order of hooks. The size counts as well, so nothing is
  // drawn before layout has given the view an area.
  const shown = useScreenVisible() && inForeground && size.width > 0 && size.height > 0;
  // Kept here and not in the room, so a newly mounted canvas starts in pan mode.
  const [placing, setPlacing] = useState(false);
  // `zoom` is the number to render with. The zoom buttons read `camera` at the moment of the
  // press, so a step starts from where the view is then.
  const { camera, zoom, storeCamera, moveCamera } = useCanvasCamera(props);
  const editingState = useCanvasEditor(props);
  const scene = useCanvasScene(props, editingState, zoom);
  // `finishedDrags` goes up at the end of a drag even if the room did not change, so the end of a
  // preview does not depend on new room data.
  const live = useLiveScene(scene, camera, editingState.finishedDrags);
  // Apart from `shown` because a disabled canvas is still drawn and merely stops taking touches.
  const enabled = shown && !disabled;
  const gesture = useCanvasGestures({
    live,
    editor: editingState.editor,
    enabled,
    placing: placing && scene.dragsEdit,
    storeCamera,
    // Adds nothing itself: the point goes to the parent with the room's id, and without a handler
    // the call does nothing.
    addTableAt: (point) => props.onAddTable?.(room.id, point),
  });

  // The info line and the controls lie beside the gesture detector and not inside it, so a press
  // on a button is not also a tap on the room.
  return (
    <View style={[layout.fill, { backgroundColor: palette.background }]} onLayout={onLayout}>
      <GestureDetector gesture={gesture}>
        <View collapsable={false} style={[StyleSheet.absoluteFill, !enabled && styles.untouchable]}>
          {/* Keyed, so that a last frame in the other theme's colours is never shown. */}
          <TrackedCanvas key={mode} label={CANVAS_LABEL} enabled={shown} style={layout.fill}>
            <FloorLayers
              canvas={props}
              scene={scene}
              live={live}
              drawing={editingState.drawing}
              palette={palette}
            />
          </TrackedCanvas>
        </View>
      </GestureDetector>
      <View style={[styles.info, { maxWidth: editing ? '42%' : '90%' }]}>
        <Text size={12} color="secondaryText" numberOfLines={1}>
          {infoLine(scene, editing, props.selectedTableDetails)}
        </Text>
      </View>
      {showZoomControls && (
        <CanvasControls
          zoom={zoom}
          disabled={disabled}
          placing={placing}
          onPlacing={setPlacing}
          onZoom={(step) => moveCamera(zoomBy(camera.get(), step, size))}
          onReset={() => moveCamera(HOME_CAMERA)}
          onFit={() => moveCamera(fitRoom(room, size))}
        />
      )}
    </View>
  );
});

/**
 * The info line lets touches through to the canvas beneath it, so tables there can still be
 * tapped.
 */
const styles = StyleSheet.create({
  untouchable: { pointerEvents: 'none' },
  info: { position: 'absolute', left: 20, bottom: 25, pointerEvents: 'none' },
});

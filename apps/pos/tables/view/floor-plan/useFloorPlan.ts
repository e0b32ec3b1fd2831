import { useEffect, useLayoutEffect, useMemo } from 'react';
import { createFloorPlan, type FloorPlan } from '@/floor/data/plan/floorPlan';
import { useStore } from '@/lib/useStore';
import type { FloorPlanMode } from '@/session/model/mainScreens';
import { useErrorToast } from '@/ui/notices/useErrorToast';
import { useRefreshEffect } from '@/ui/screens/screenEffects';

/** The restaurant's floor plan, loaded, and following other devices except while its layout is being edited. */
export function useFloorPlan(restaurantId: string, mode: FloorPlanMode): FloorPlan {
  const plan = useMemo(() => createFloorPlan(restaurantId), [restaurantId]);
  const editing = useStore(plan.store, (state) => state.editing);

  useEffect(() => plan.start(), [plan]);
  useRefreshEffect(() => (editing ? undefined : plan.watch()), [plan, editing]);
  // Before the effects of the mode's own layer, which may select a table. A lock ends it too, with the question that it
  // may have asked: nobody replaces a layout from the PIN pad.
  // biome-ignore lint/correctness/useExhaustiveDependencies: each mode begins with the editor closed
  useLayoutEffect(() => plan.editor.leave, [plan, mode]);
  // Here rather than in each mode's layer, or a change of mode would raise an old error again.
  useErrorToast(useStore(plan.store, (state) => state.roomError));
  return plan;
}

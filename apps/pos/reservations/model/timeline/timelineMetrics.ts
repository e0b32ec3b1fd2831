export const SLOT_MINUTES = 30;

/** Of a slot's header, and of the status panel. */
export const TIMELINE_SLOT_HEIGHT = 62;
export const TIMELINE_SLOT_GAP = 7;
/** The length of a closed slot. */
export const TIMELINE_INTERVAL = 67;
/** From a slot's right edge to the ruler's ticks. */
export const TIMELINE_GUTTER = 25;
export const TIMELINE_RULER_WIDTH = 24;

export const DAY_ROW_HEIGHT = 60;
/** Every row after the first is one more, for its divider. */
export const BOOKING_ROW_HEIGHT = 66;
export const EMPTY_SLOT_HEIGHT = 150;

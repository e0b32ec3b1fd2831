/** Also the distance that the pager travels between its two pages. */
export const CATEGORY_RAIL_WIDTH = 190;
export const RAIL_INSET = 10;
export const RAIL_ROW = { width: CATEGORY_RAIL_WIDTH - RAIL_INSET, height: 60 };
export const RAIL_ROW_PADDING = 12;

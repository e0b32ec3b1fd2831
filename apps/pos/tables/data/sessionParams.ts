export type SessionRef = { restaurantId: string; sessionId: string };

/** A change that must happen once: its id is made once and sent again with every retry. */
export type StaffRequest = { registerId: string; staffId: string; requestId: string };

export const sessionParams = ({ restaurantId, sessionId }: SessionRef) => ({
  p_restaurant_id: restaurantId,
  p_session_id: sessionId,
});

export const staffRequestParams = ({ registerId, staffId, requestId }: StaffRequest) => ({
  p_register_id: registerId,
  p_staff_id: staffId,
  p_request_id: requestId,
});

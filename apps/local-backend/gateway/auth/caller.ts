/**
 * Describes who makes a request, as read from its token.
 */
export interface Claims {
  sub: string;
  email: string;
  session_id: string;
  exp: number;
}

export interface Caller {
  userId: string;
  claims: Claims;
  headers: Record<string, string>;
}

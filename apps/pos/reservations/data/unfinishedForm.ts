import { createHandOff } from '@/app/session/data/handOff';
import type { OpenForm } from './workspace/workspaceState';

/** The booking form as filled in so far. A lock takes it off the screen, and Reservations then opens with it. */
export const unfinishedForm = createHandOff<{ form: OpenForm }>();

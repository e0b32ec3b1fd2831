/*
 * Registers the app's roots as soon as it is imported.
 */
import { registerRoots } from '@/app/registerRoots';

registerRoots();

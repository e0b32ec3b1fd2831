import type { Store } from '@/lib/store';
import type { KitchenFeed } from '@/tabs/model/kitchenFeed';

export interface KitchenFeedState {
  feed: KitchenFeed | null;
  /** Why the orders cannot be read, unless the device is offline. */
  error: string;
  /** The feed was complete when it was last read, so actions may be based on it. */
  connectionReady: boolean;
  /** Nothing is read until it is known. */
  isTest: boolean | null;
  /** Whether the screen is on view. */
  active: boolean;
  /** Raised to start afresh. */
  generation: number;
}

export type FeedStore = Store<KitchenFeedState>;

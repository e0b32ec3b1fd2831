// Both of React Native's threads have it, and it keeps the time of touch events.
declare const performance: { now(): number };

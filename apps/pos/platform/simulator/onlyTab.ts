/** Set by index.html. It settles once no other tab runs the app. */
declare const onlyTabLock: Promise<void>;

/**
 * One browser profile is one tablet, and its databases open in one tab only. A second tab says so, and takes
 * over when the first is closed.
 */
export function whenOnlyTab(start: () => void): void {
  const notice = document.createElement('p');
  notice.className = 'other-tab';
  notice.textContent =
    'Korvel is open in another tab. Close that tab to continue here, or use another browser profile as a second device.';
  // After a reload the page before this one may hold the lock a moment longer.
  const waiting = setTimeout(() => document.body.append(notice), 500);
  void onlyTabLock.then(() => {
    clearTimeout(waiting);
    notice.remove();
    // Outside the promise, so that a failure to start is reported as an uncaught error.
    queueMicrotask(start);
  });
}

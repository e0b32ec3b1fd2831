import { useEffect, useState } from 'react';
import { joined } from '@/lib/listeners';
import { createTimer } from '@/lib/timer';
import { onAppStateChange } from '@/platform/appState';
import { filterDateString, nextMidnight } from '../../model/list/filterDates';

const MINUTE_MS = 60_000;

/** The device's date. Checked every minute as well as at midnight, since its clock can be set. */
export function useToday(): string {
  const [today, setToday] = useState(() => filterDateString(new Date()));
  useEffect(() => {
    const timer = createTimer();
    function check() {
      const now = new Date();
      setToday(filterDateString(now));
      timer.start(Math.min(nextMidnight(now).getTime() - now.getTime(), MINUTE_MS), check);
    }
    check();
    return joined([timer.cancel, onAppStateChange((active) => active && check())]);
  }, []);
  return today;
}

import { render } from '@testing-library/react';
import type { ReactNode } from 'react';
import type { ThemeMode } from '../theme/colors';
import { StaticThemeProvider } from '../theme/ThemeProvider';

/** Draws with a theme. The test file begins with a comment that selects jsdom. */
export function renderUi(ui: ReactNode, mode: ThemeMode = 'light') {
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true });
  return render(ui, {
    wrapper: ({ children }) => <StaticThemeProvider mode={mode}>{children}</StaticThemeProvider>,
  });
}

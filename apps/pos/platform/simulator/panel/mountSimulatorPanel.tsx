import { createRoot } from 'react-dom/client';
import { PANEL_CSS } from './panelCss';
import { SimulatorPanel } from './SimulatorPanel';
import { SYSTEM_PROMPT_CSS, SystemPrompt } from './SystemPrompt';

/** The app measures its window; with the panel unfolded, its window is what the panel leaves. */
function measureBodyAsWindow() {
  const viewport = window.visualViewport;
  if (!viewport) return;
  Object.defineProperty(viewport, 'width', { get: () => document.body.clientWidth / viewport.scale });
  new ResizeObserver(() => viewport.dispatchEvent(new Event('resize'))).observe(document.body);
}

/** The panel is a React root of its own, outside the body: it shares nothing with the app but the hardware. */
export function mountSimulatorPanel(): void {
  measureBodyAsWindow();
  const host = document.documentElement.appendChild(document.createElement('div'));
  createRoot(host).render(
    <>
      <style>{PANEL_CSS + SYSTEM_PROMPT_CSS}</style>
      <SystemPrompt />
      <SimulatorPanel />
    </>,
  );
}

/**
 * Styles the unfolded panel, the handle that folds it and the controls within. The width of 360px
 * stands in three rules that must agree: the panel's own, the handle's offset while expanded, and
 * the margin that the body gets for as long as a `.simulator` element exists. ARIA attributes
 * drive the look, so `aria-expanded` turns a heading's plus into a minus and `role=alert` colours
 * a failure. The empty text after the slash in `content` keeps screen readers from reading those
 * signs out. Heading buttons keep their padding and border because `.simulator h2 button` is more
 * specific than the later `.simulator button`.
 */
export const PANEL_CSS = `
html:has(.simulator) body { margin-right: 360px; }
.simulator-handle { position: fixed; z-index: 1; right: 0; top: 50%; translate: 0 -50%; width: 12px; height: 84px;
  padding: 0; border: 0; border-radius: 6px 0 0 6px; background: #3a3f4bb0; color: #fff; cursor: pointer;
  font: 500 9px/12px system-ui; letter-spacing: .6px; writing-mode: vertical-rl; }
.simulator-handle[aria-expanded=true] { right: 360px; }
.simulator { position: fixed; inset: 0 0 0 auto; box-sizing: border-box; width: 360px; overflow-y: auto;
  border-left: 1px solid #2c303a; background: #15171c; color: #e8eaef; color-scheme: dark;
  font: 13px/1.45 Geist_400Regular, system-ui, sans-serif; }
.simulator h1 { margin: 0; padding: 16px 16px 12px; font: 15px/1.45 Geist_600SemiBold, system-ui, sans-serif; }
.simulator h2 { margin: 0; font: inherit; }
.simulator h2 button { display: flex; justify-content: space-between; width: 100%; padding: 11px 16px; border: 0;
  border-top: 1px solid #2c303a; border-radius: 0; background: none; font-family: Geist_500Medium, system-ui, sans-serif; }
.simulator h2 button::after { content: '+' / ''; color: #9aa1b1; }
.simulator h2 button[aria-expanded=true]::after { content: '−' / ''; }
.simulator .content { display: grid; grid-template-columns: minmax(0, 1fr); gap: 10px; padding: 2px 16px 16px; }
.simulator .row { display: flex; flex-wrap: wrap; align-items: center; gap: 6px; }
.simulator .hint { margin: 0; color: #9aa1b1; }
.simulator .card { padding: 10px; border-radius: 8px; background: #1f222a; overflow-wrap: anywhere; }
.simulator [role=alert] { flex-basis: 100%; margin: 0; color: #ff8f87; }
.simulator a { color: #8db4ff; }
.simulator button, .simulator input, .simulator select { box-sizing: border-box; max-width: 100%; padding: 6px 10px;
  border: 1px solid #3a3f4b; border-radius: 7px; background: #262a33; color: inherit; font: inherit; }
.simulator button { cursor: pointer; }
.simulator button:hover { background: #303541; }
.simulator button:disabled { opacity: .5; cursor: default; }
.simulator label { display: inline-flex; align-items: center; gap: 6px; margin-right: 10px; white-space: nowrap; }
.simulator label input { margin: 0; }
.simulator label:has(select) { width: 100%; margin-right: 0; }
.simulator label select { flex: 1; min-width: 0; }
`;

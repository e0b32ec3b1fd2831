import { useStore } from '@/lib/useStore';
import { openPrompt } from '../systemPrompt';

export const SYSTEM_PROMPT_CSS = `
.system-prompt { position: fixed; inset: 0; display: grid; place-items: center; background: #0008;
  font: 16px/1.45 Roboto, Geist_400Regular, system-ui, sans-serif; }
html:has(.simulator) .system-prompt { right: 360px; }
.system-prompt > div { width: 360px; padding: 24px 24px 14px; border-radius: 28px; background: #eeeef6; color: #1b1b21; }
.system-prompt p { margin: 0 0 18px; }
.system-prompt footer { display: flex; justify-content: flex-end; gap: 8px; }
.system-prompt button { padding: 10px 14px; border: 0; background: none; color: #3f5aa9; font: inherit; cursor: pointer; }
`;

export function SystemPrompt() {
  const prompt = useStore(openPrompt);
  if (!prompt) return null;
  return (
    <div className="system-prompt">
      <div role="alertdialog" aria-label="Android">
        <p>{prompt.text}</p>
        <footer>
          <button type="button" onClick={() => prompt.answer(false)}>
            {prompt.decline}
          </button>
          <button type="button" onClick={() => prompt.answer(true)}>
            {prompt.accept}
          </button>
        </footer>
      </div>
    </div>
  );
}

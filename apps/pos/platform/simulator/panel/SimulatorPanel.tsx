import { useStore } from '@/lib/useStore';
import { savedStore } from '../savedStore';
import { SECTIONS } from './sections';

const unfolded = savedStore('panel-unfolded', false);
const openSections = savedStore<string[]>('panel-sections', ['Messages']);

function toggleSection(title: string) {
  openSections.update((open) =>
    open.includes(title) ? open.filter((each) => each !== title) : [...open, title],
  );
}

export function SimulatorPanel() {
  const isUnfolded = useStore(unfolded);
  const open = useStore(openSections);
  return (
    <>
      <button
        type="button"
        className="simulator-handle"
        aria-expanded={isUnfolded}
        onClick={() => unfolded.set(!isUnfolded)}
      >
        Simulator
      </button>
      {isUnfolded && (
        <aside className="simulator" aria-label="Simulator">
          <h1>Hardware and the outside world</h1>
          {SECTIONS.map(({ title, Content }) => (
            <section key={title} aria-label={title}>
              <h2>
                <button
                  type="button"
                  aria-expanded={open.includes(title)}
                  onClick={() => toggleSection(title)}
                >
                  {title}
                </button>
              </h2>
              {open.includes(title) && (
                <div className="content">
                  <Content />
                </div>
              )}
            </section>
          ))}
        </aside>
      )}
    </>
  );
}

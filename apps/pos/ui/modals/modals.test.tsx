// @vitest-environment jsdom
import { fireEvent, screen } from '@testing-library/react';
import { useState } from 'react';
import { TextInput } from 'react-native';
import { expect, it, onTestFinished, vi } from 'vitest';
import { RetainedScreen } from '../screens/RetainedScreen';
import { useBackPress } from '../screens/useBackPress';
import { Text } from '../Text';
import { fakeFrames } from '../testing/frames';
import { renderUi } from '../testing/renderUi';
import { CheckoutLayer, CheckoutLayerProvider } from './CheckoutLayer';
import { KeyboardDismissBoundary, KeyboardPreservingView } from './keyboardDismiss';
import { PosActionMenuPanel } from './PosActionMenuPanel';
import { PosModal } from './PosModal';
import { PosModalPanel } from './PosModalPanel';

function Nested({ level }: { level: number }) {
  const [visible, setVisible] = useState(true);
  return (
    <PosModal visible={visible} onClose={() => setVisible(false)}>
      <PosModalPanel testID={`panel ${level}`} />
      {level < 3 && <Nested level={level + 1} />}
    </PosModal>
  );
}

function tap(target: Element) {
  for (const type of ['pointerdown', 'click']) fireEvent(target, new MouseEvent(type, { bubbles: true }));
}

it('gives outside taps and the back button to the top modal only', async () => {
  const wait = fakeFrames();
  const measured = vi
    .spyOn(Element.prototype, 'getBoundingClientRect')
    .mockReturnValue(new DOMRect(50, 50, 200, 200));
  onTestFinished(() => measured.mockRestore());
  renderUi(<Nested level={1} />);
  const open = () => screen.queryAllByTestId(/panel/).length;

  tap(screen.getByTestId('panel 3'));
  await wait(20);
  expect(open()).toBe(3);
  tap(screen.getByTestId('panel 3').parentElement!);
  await wait(20);
  expect(open()).toBe(2);
  fireEvent.keyUp(document.body, { key: 'Escape' });
  expect(open()).toBe(1);
});

it('takes a hidden screen’s modals and layers away, and brings its layers back on top', () => {
  const app = (active: boolean) => (
    <CheckoutLayerProvider>
      <RetainedScreen active={active}>
        <Nested level={3} />
        <CheckoutLayer visible>
          <Text>layer of the screen</Text>
        </CheckoutLayer>
      </RetainedScreen>
      <CheckoutLayer visible>
        <Text>layer of the root</Text>
      </CheckoutLayer>
    </CheckoutLayerProvider>
  );
  const layers = () => screen.getAllByText(/layer/).map((layer) => layer.textContent);
  const { rerender } = renderUi(app(true));
  rerender(app(false));
  expect(layers()).toEqual(['layer of the root']);
  expect(screen.queryByRole('dialog')).toBeNull();
  rerender(app(true));
  expect(layers()).toEqual(['layer of the root', 'layer of the screen']);
  expect(screen.getByRole('dialog')).toBeTruthy();
});

it('keeps what was typed in a modal while its screen is away, and the back button only while it is shown', () => {
  const onClose = vi.fn();
  const onScreenBack = vi.fn();
  function Screen() {
    useBackPress(onScreenBack);
    return (
      <PosModal visible onClose={onClose}>
        <TextInput autoFocus />
      </PosModal>
    );
  }
  const app = (active: boolean) => (
    <RetainedScreen active={active}>
      <Screen />
    </RetainedScreen>
  );
  const { rerender } = renderUi(app(true));
  expect(document.activeElement).toBe(screen.getByRole('textbox'));
  fireEvent.change(screen.getByRole('textbox'), { target: { value: 'No onions' } });

  rerender(app(false));
  fireEvent.keyUp(document.body, { key: 'Escape' });
  expect(onClose).not.toHaveBeenCalled();

  rerender(app(true));
  expect(screen.getByRole<HTMLInputElement>('textbox').value).toBe('No onions');
  fireEvent.keyUp(document.body, { key: 'Escape' });
  expect(onClose).toHaveBeenCalledOnce();
  expect(onScreenBack).not.toHaveBeenCalled();
});

it('hides the keyboard on a touch outside the field, except in a preserving view', () => {
  renderUi(
    <KeyboardDismissBoundary>
      <TextInput autoFocus />
      <KeyboardPreservingView testID="results" />
      <Text>elsewhere</Text>
    </KeyboardDismissBoundary>,
  );
  const field = screen.getByRole('textbox');
  const keepsFocus = (target: Element) => {
    fireEvent.mouseDown(target);
    fireEvent.mouseUp(target);
    return document.activeElement === field;
  };
  expect([field, screen.getByTestId('results'), screen.getByText('elsewhere')].map(keepsFocus)).toEqual([
    true,
    true,
    false,
  ]);
});

it('holds every row of a menu while one is working', () => {
  const onPress = vi.fn();
  const options = ['Print', 'Void'].map((label) => ({ key: label, label, onPress }));
  renderUi(<PosActionMenuPanel blur animateEntrance options={options} busyKey="Print" />, 'dark');
  fireEvent.click(screen.getByRole('button', { name: 'Void' }));
  expect(onPress).not.toHaveBeenCalled();
  expect(screen.getByRole('button', { name: 'Print', busy: true }).textContent).toBe('');
});

// @vitest-environment jsdom
import { fireEvent, screen } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { renderUi } from '../testing/renderUi';
import { CustomerPhoneInput } from './CustomerPhoneInput';
import { phoneCountry } from './phoneEntry';

it.each([
  ['+44 (0) 20-7946', 'GB'],
  ['+46', 'SE'],
  ['+1', 'US'],
  ['+1 416 555 0100', 'CA'],
  ['+1 (876) 555', 'JM'],
  ['+353', undefined],
])('shows %s with the flag of %s', (phone, country) => {
  expect(phoneCountry(phone)).toBe(country);
});

it.each([
  ['+44 (0)x20-7*', '+44 (0)20-7'],
  ['44 +353 87 123', '+353 87 123'],
  ['44 20 7946+', '+44 20 7946'],
])('reports %s as %s', (typed, phone) => {
  const onChange = vi.fn();
  renderUi(<CustomerPhoneInput phone="+44" onChange={onChange} onContinue={vi.fn()} />);
  fireEvent.change(screen.getByDisplayValue('44'), { target: { value: typed } });
  expect(onChange).toHaveBeenCalledWith(phone);
});

it.each([
  [{}, { editable: true, continues: 2 }],
  [{ disabled: true }, { editable: true, continues: 0 }],
  [{ busy: true }, { editable: false, continues: 0 }],
  [{ confirmed: true }, { editable: false, continues: 2 }],
])('with %o behaves as %o', (state, expected) => {
  const onContinue = vi.fn();
  renderUi(<CustomerPhoneInput phone="+44" onChange={vi.fn()} onContinue={onContinue} {...state} />);
  const field = screen.getByRole<HTMLInputElement>('textbox');
  fireEvent.keyDown(field, { key: 'Enter' });
  fireEvent.click(screen.getByRole('button', { name: 'Continue' }));
  expect({ editable: !field.readOnly, continues: onContinue.mock.calls.length }).toEqual(expected);
});

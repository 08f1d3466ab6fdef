import { screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { useState } from 'react';
import { useForm } from 'react-hook-form';
import { expect, test } from 'vitest';
import { DateInputField, NumberInputField } from '../form/bound-fields.tsx';
import { copiedCells } from '../primitives/pasted.ts';
import { renderInKit } from '../testing/kit-frame.tsx';
import { DateField, MoneyField, NumberField } from './typed-fields.tsx';

const user = userEvent.setup();

function Fields({ onSent }: { onSent(values: object): void }) {
  const form = useForm({ defaultValues: { due: '', days: '' } });
  const [amount, setAmount] = useState('');
  const [day, setDay] = useState('');
  const [count, setCount] = useState('');
  return (
    <form noValidate onSubmit={form.handleSubmit(onSent)}>
      <MoneyField label="Tutar" value={amount} onChange={setAmount} />
      <DateField label="Gün" value={day} onChange={setDay} />
      <NumberField label="Adet" max={120} value={count} onChange={setCount} />
      <DateInputField form={form} name="due" label="Vade" />
      <NumberInputField form={form} name="days" label="Süre" min={1} />
      <button type="submit">Gönder</button>
    </form>
  );
}

test('a field takes what its screen can read, and says why it doesn’t take the rest', async () => {
  const sent: object[] = [];
  renderInKit(<Fields onSent={(values) => sent.push(values)} />);
  const field = (label: string) => screen.getByLabelText<HTMLInputElement>(label);
  const paste = async (label: string, text: string) => {
    await user.click(field(label));
    await user.paste(text);
    return field(label).value;
  };
  expect(await paste('Tutar', '250\r\n300\r\n')).toBe('');
  await screen.findByText(/Bu alan tek bir sayı alır/);
  expect((await paste('Tutar', '1500\r\n')).trim()).toBe('1500');

  expect(await paste('Gün', '15.05.2026')).toBe('2026-05-15');
  expect(await paste('Gün', '3.4.31')).toBe('2031-04-03');
  expect(await paste('Gün', '3.4.26')).toBe('2026-04-03');
  expect(await paste('Gün', 'yarın')).toBe('2026-04-03');
  await screen.findByText(/tarih olarak okunamadı/);

  expect(field('Adet').type).toBe('text');
  await user.type(field('Adet'), '12a');
  screen.getByText(/tam sayı yazın/);
  await user.clear(field('Adet'));
  await user.type(field('Adet'), '121');
  screen.getByText('En fazla 120 olabilir.');

  await user.type(field('Süre'), '1.200');
  await user.type(field('Vade'), '0026-05-15');
  await user.click(screen.getByText('Gönder'));
  expect(await screen.findAllByText(/tam sayı yazın/)).toHaveLength(1);
  await user.clear(field('Süre'));
  await user.type(field('Süre'), '30');
  await user.click(screen.getByText('Gönder'));
  expect(sent).toEqual([{ due: '2026-05-15', days: '30' }]);
});

test('the cells that a spreadsheet copies', () => {
  expect(copiedCells('100\tKasa\r\n102\t\r\n')).toEqual([
    ['100', 'Kasa'],
    ['102', ''],
  ]);
  expect(copiedCells('"iki\nsatır"\t"12""lik"\n')).toEqual([['iki\nsatır', '12"lik']]);
  expect(copiedCells('5" boru\n')).toEqual([['5" boru']]);
});

import { act, renderHook } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { asItWasTyped, formValues, readForm, useCalculation } from './use-calculation.ts';

test('an empty form follows the chosen period, a typed one doesn’t', () => {
  const scope = { companyId: 'ADA', periodId: null };
  const { result, rerender } = renderHook(({ yil }) => useCalculation('kurumlar', scope, { yil }), {
    initialProps: { yil: 2026 },
  });
  const chosen = (yil: number) => {
    rerender({ yil });
    return result.current.values.yil;
  };
  expect([result.current.values.yil, chosen(2025)]).toEqual(['2026', '2025']);
  act(() => result.current.setValues({ ...result.current.values, kkegMinor: '5' }));
  expect(chosen(2024)).toBe('2025');
  act(() => result.current.restart());
  expect(result.current.values).toMatchObject({ yil: '2024', kkegMinor: '' });
});

test('a result stays that of its period when the top bar goes on to another', async () => {
  vi.stubGlobal('zv', { invoke: async () => ({ ok: true, data: {} }) });
  const { result, rerender } = renderHook(
    ({ periodId }) => useCalculation('kurumlar', { companyId: 'ADA', periodId }, { yil: 2025 }),
    { initialProps: { periodId: '2025' } },
  );
  act(() => result.current.setValues({ ...result.current.values, ticariBilancoKariMinor: '100' }));
  await act(() => result.current.calculate());
  rerender({ periodId: '2024' });
  expect(result.current.outcome?.periodId).toBe('2025');
});

test('a field that was left empty is empty again when the saved calculation opens', () => {
  const typed = { ...formValues('kurumlar', { yil: 2025 }), ticariBilancoKariMinor: '0', kkegMinor: '5' };
  const { istek } = readForm('kurumlar', typed);
  expect(formValues('kurumlar', {}, asItWasTyped('kurumlar', { ...istek?.girdi }))).toEqual({
    ...typed,
    ticariBilancoKariMinor: '0,00',
    kkegMinor: '5,00',
  });
});

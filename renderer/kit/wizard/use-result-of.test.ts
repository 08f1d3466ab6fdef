/*
 * Checks that a result is returned only while the fields object it was made from is the current
 * one.
 */
import { act, renderHook } from '@testing-library/react';
import { expect, test } from 'vitest';
import { EMPTY_FIELD } from './engine/state.ts';
import { useResultOf } from './use-result-of.ts';

test('a result goes with the fields that it was made of, also when it comes late', () => {
  const state = { step: 0, quick: true, fields: { bedel: EMPTY_FIELD } };
  const { result, rerender } = renderHook((given) => useResultOf<number>(given), { initialProps: state });
  const [, keep] = result.current;
  act(() => keep(1));
  // Only the step differs; the fields object is the same, so the 1 stays.
  rerender({ ...state, step: 4 });
  expect(result.current[0]).toBe(1);
  rerender({ ...state, fields: { bedel: { ...EMPTY_FIELD, value: '5' } } });
  expect(result.current[0]).toBeUndefined();
  // This keep comes from the first render and stores 2 with the old fields, so it stays hidden.
  act(() => keep(2));
  expect(result.current[0]).toBeUndefined();
});

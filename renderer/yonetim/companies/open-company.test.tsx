/*
 * Checks, with an app context that can be changed, that an opened row wins only until the context
 * names another company.
 */
import { act, renderHook } from '@testing-library/react';
import { expect, test } from 'vitest';
import { AppContext, type AppContextValue } from '../../app/context/app-context.ts';
import { useOpenCompany } from './open-company.ts';

test('a company that was opened gives way to the one that is chosen in the top bar', () => {
  // The wrapper reads this at each render, so assigning it and rerendering acts as a choice in the
  // top bar.
  let companyId = 'ada';
  const { result, rerender } = renderHook(useOpenCompany, {
    wrapper: ({ children }) => <AppContext value={{ companyId } as AppContextValue}>{children}</AppContext>,
  });
  act(() => result.current[1]('bora'));
  expect(result.current[0]).toBe('bora');
  companyId = 'can';
  rerender();
  expect(result.current[0]).toBe('can');
});

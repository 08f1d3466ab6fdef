/*
 * Runs the whole app against a seeded test core to check that corporate earnings typed for one
 * year stay with that year. Navigation happens through the URL hash, as the year is a URL filter.
 */
import { act, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { testBooks } from '#main/testing/test-books.ts';
import { testCore } from '#main/testing/test-core.ts';
import { IHRAC_PATH } from '#shared/tesvik/ihracat/values.ts';
import { App } from '../../app/app.tsx';
import { connectPage } from '../../app/testing/bridge.ts';

test('the earnings that were typed for a year bound no other year’s deduction', async () => {
  const core = await testCore({ seeded: true });
  const owner = await core.signedIn('sahip');
  await owner.call('menu.update', { groupId: 'tesvik', enabled: true });
  testBooks(core.database).company('ADA');
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  const openYear = (year: number) =>
    act(async () => {
      // %22 is an encoded double quote, so the filter carries the year as text, the same type that
      // ServicesTab writes when the year field changes.
      window.location.hash = `${IHRAC_PATH}?yil=%22${year}%22`;
      window.dispatchEvent(new PopStateEvent('popstate'));
    });
  const earnings = () => screen.findByRole<HTMLInputElement>('textbox', { name: /^Yılın kurum kazancı/ });
  await openYear(2025);
  render(<App />);
  await userEvent.type(await earnings(), '5000');
  await openYear(2024);
  expect((await earnings()).value).toBe('');
  await openYear(2025);
  // The optional dot accepts the amount with or without a Turkish thousands separator: 5000 or
  // 5.000.
  expect((await earnings()).value).toMatch(/^5\.?000/);
});

/*
 * Walks through the book type window as a user would, with its request answered by a seeded test
 * core. The first comparison must stop at the empty purchases field; after a typed 0 the second
 * one brings a suggestion, whose button hands over "isletme".
 */
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test, vi } from 'vitest';
import { testCore } from '#main/testing/test-core.ts';
import { connectPage } from '../../../app/testing/bridge.ts';
import { BookTypeWindow } from './book-type-window.tsx';

test('a book type is suggested only when every amount of the business is given', async () => {
  const core = await testCore({ seeded: true });
  await core.signedIn('sahip');
  connectPage((name, payload) => core.router.dispatch(name, payload));
  const onChosen = vi.fn();
  render(
    <QueryClientProvider client={new QueryClient()}>
      <BookTypeWindow onOpenChange={() => {}} onChosen={onChosen} />
    </QueryClientProvider>,
  );
  const user = userEvent.setup();
  const year = screen.getByLabelText('Yıl');
  // The field starts with last year, so typing without clearing would add to those digits. A fixed
  // year also keeps the test independent of the day it runs.
  await user.clear(year);
  await user.type(year, '2025');
  await user.type(screen.getByLabelText(/^Yıllık satış/), '100');
  const compare = screen.getByRole('button', { name: 'Karşılaştır' });
  await user.click(compare);
  await screen.findByText('Bu tutar gerekli; yoksa 0 yazın.');
  // A typed 0 is an answer, unlike a field left empty.
  await user.type(screen.getByLabelText(/^Yıllık mal alışı/), '0');
  await user.click(compare);
  await user.click(await screen.findByRole('button', { name: 'İşletme hesabı seç' }));
  expect(onChosen).toHaveBeenCalledWith('isletme');
});

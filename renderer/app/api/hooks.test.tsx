/*
 * Drives the write and read hooks through a stubbed bridge whose promises the tests resolve by
 * hand, so each request stays under way until it is answered. Buttons sends writes and Terms shows
 * one read, and the checks look at the calls sent and the text on screen.
 */
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { render, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test, vi } from 'vitest';
import { useApiMutation, useApiQuery } from './hooks.ts';

function Buttons({ onSaved }: { onSaved(): void }) {
  const { mutate } = useApiMutation('tasks.create', { onSuccess: onSaved });
  return ['Ara', 'Yaz'].map((title) => (
    <button key={title} type="button" onClick={() => mutate({ title, dueDate: '2026-01-15' })}>
      {title}
    </button>
  ));
}

test('a write that is pressed again while it is under way goes once, another one beside it goes too', async () => {
  const answers: ((answer: object) => void)[] = [];
  const invoke = vi.fn(() => new Promise((answer) => answers.push(answer)));
  vi.stubGlobal('zv', { invoke, on: () => () => {} });
  const saved = vi.fn();
  render(<Buttons onSaved={saved} />, {
    wrapper: ({ children }) => (
      <QueryClientProvider client={new QueryClient()}>{children}</QueryClientProvider>
    ),
  });
  // Three presses make two requests: the second input equals the first as JSON and shares its
  // promise, while the third has another title. No answer may come before the last press, since an
  // answered write leaves the map and would be sent again.
  for (const name of ['Ara', 'Ara', 'Yaz']) await userEvent.click(screen.getByText(name));
  expect(invoke).toHaveBeenCalledTimes(2);
  for (const answer of answers) answer({ ok: true, data: {} });
  // The repeated press succeeds too, but its success handler returns early: two calls, not three.
  await waitFor(() => expect(saved).toHaveBeenCalledTimes(2));
});

/**
 * Both ids need the 26-character form that isRecordId accepts; otherwise the two companies would
 * compare as the same.
 */
const ADA = '01KB2J7XKVSXNB0Y3J4K53F29A';
const DENIZ = '01KB2J7XKVSXNB0Y3J4K53F29D';

function Terms({ companyId, offset }: { companyId: string; offset: number }) {
  const { data } = useApiQuery('maturityCalendar.get', { companyId, offset }, { keepsLast: true });
  return <p>{data ? 'Vadeler' : 'Okunuyor'}</p>;
}

test('what stays in sight while the next page is read is gone with the company', async () => {
  const answers: ((answer: object) => void)[] = [];
  const invoke = () => new Promise((answer) => answers.push(answer));
  vi.stubGlobal('zv', { invoke, on: () => () => {} });
  const cache = new QueryClient();
  const shown = (companyId: string, offset: number) => (
    <QueryClientProvider client={cache}>
      <Terms companyId={companyId} offset={offset} />
    </QueryClientProvider>
  );
  const { rerender } = render(shown(ADA, 0));
  await waitFor(() => expect(answers).toHaveLength(1));
  answers[0]?.({ ok: true, data: {} });
  await screen.findByText('Vadeler');
  // Only the offset changes, so the ids still match and the last answer stands in, though the new
  // page is never answered.
  rerender(shown(ADA, 100));
  screen.getByText('Vadeler');
  // Another id gives no placeholder, so the data is undefined at once.
  rerender(shown(DENIZ, 0));
  screen.getByText('Okunuyor');
});

/*
 * Checks that a reset during a read discards the old answer and keeps the one asked for
 * afterwards.
 */
import { QueryObserver } from '@tanstack/react-query';
import { expect, test } from 'vitest';
import { createQueryCache, forgetCompanyData } from './query-cache.ts';

test('an answer under way from the other side of the temporary company never arrives', async () => {
  const cache = createQueryCache();
  const answers: ((figure: string) => void)[] = [];
  const queryKey = ['mizan.liste', {}];
  const shown = new QueryObserver(cache, {
    queryKey,
    queryFn: () => new Promise<string>((resolve) => answers.push(resolve)),
  });
  // Without a subscriber the query would be inactive, and so removed instead of asked anew.
  const hide = shown.subscribe(() => {});

  const forgotten = forgetCompanyData(cache);
  // This answers the request that the reset has dropped.
  answers[0]?.('gerçek');
  await Promise.resolve();
  expect(cache.getQueryData(queryKey)).toBeUndefined();
  answers[1]?.('geçici');
  await forgotten;
  expect(cache.getQueryData(queryKey)).toBe('geçici');
  hide();
});

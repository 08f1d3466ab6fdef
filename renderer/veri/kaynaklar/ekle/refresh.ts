import { useQueryClient } from '@tanstack/react-query';
import { markStale } from '../../../app/api/invalidation.ts';

/** Adding firms is a chain of calls; the lists that show them are read again once, at its end. */
export function useRefreshAfterAdding(): () => Promise<unknown> {
  const cache = useQueryClient();
  return () =>
    markStale(cache, [
      'companies',
      'periods',
      'kaynak.liste',
      'veriMerkezi',
      'veriSagligi',
      'analiz',
      'genelbakis',
      'zirveKls.tarama',
    ]);
}

// All active spendings of a certificate: an investment may have more than one page of them.
import { useQuery } from '@tanstack/react-query';
import type { TesvikHarcamasi } from '#shared/contracts/tesvik/yatirim/certificates.ts';
import { call } from '../../../app/api/call.ts';
import { queryKeyOf } from '../../../app/api/hooks.ts';

interface Named {
  companyId: string;
  certificateId: string;
}

/**
 * The next offset is the number of records received so far, so no page size is assumed. With 230
 * records in pages of 100 the offsets are 0, 100 and 200.
 */
export async function allSpendings({ companyId, certificateId }: Named): Promise<TesvikHarcamasi[]> {
  const found: TesvikHarcamasi[] = [];
  for (;;) {
    const { spendings, total } = await call('tesvik.spendings', {
      companyId,
      certificateId,
      offset: found.length,
    });
    found.push(...spendings);
    // The empty page is a second way out: without it the loop would never end if total stayed
    // above what arrives.
    if (!spendings.length || found.length >= total) return found;
  }
}

/**
 * The word in place of a numeric offset keeps the full list apart from single pages in the cache.
 */
export const useAllSpendings = (named: Named) =>
  useQuery({
    queryKey: queryKeyOf('tesvik.spendings', { ...named, offset: 'hepsi' }),
    queryFn: () => allSpendings(named),
  });

/*
 * Lists the note accounts that can be rediscounted, with their direction and contra accounts. The
 * tuple feeds the input check and the type; the table is looked up by the same codes, so an
 * account added to one must be added to the other.
 */
import { defined } from '../../money/defined.ts';

export const REESKONT_HESAPLARI = ['121', '221', '321', '421'] as const;
export type ReeskontHesabi = (typeof REESKONT_HESAPLARI)[number];

/** `karsiHesap` takes the interest. */
export const REESKONT_HESAP_TANIMLARI = defined(
  {
    '121': { ad: '121 Alacak Senetleri', yon: 'alacak', reeskontHesabi: '122', karsiHesap: '657' },
    '221': {
      ad: '221 Alacak Senetleri (uzun vadeli)',
      yon: 'alacak',
      reeskontHesabi: '222',
      karsiHesap: '657',
    },
    '321': { ad: '321 Borç Senetleri', yon: 'borc', reeskontHesabi: '322', karsiHesap: '647' },
    '421': { ad: '421 Borç Senetleri (uzun vadeli)', yon: 'borc', reeskontHesabi: '422', karsiHesap: '647' },
  },
  'VUK md. 281 ve 285 (senetlerin değerleme gününün değerine indirilmesi); MSUGT: 122, 222, 322, 422, 647 ve 657 hesapları.',
  '1994-01-01',
);

/*
 * Checks the helpers behind the company list: the health badge, the overall summary, the filter
 * and the source labels. The cases share one builder that gives a healthy company with two ready
 * periods, and each case overrides only the fields that it is about.
 */
import { expect, test } from 'vitest';
import type { SirketSagligi } from '#shared/contracts/kaynak/veri-sagligi.ts';
import { kaynakRozetleri, saglikHucresi, sirketlerOzeti, suzSirketler } from './company-health.ts';

const donem = { periodId: '', etiket: '2025', hazir: true } as SirketSagligi['donemler'][number];
/**
 * The counts are plain fields and aren't worked out from the periods, so a case that changes the
 * periods must set hazirDonem to match.
 */
const sirket = (fields: Partial<SirketSagligi> = {}): SirketSagligi => ({
  companyId: 'a',
  code: 'CNR',
  name: 'Çınar Tekstil',
  taxNo: null,
  companyType: 'AS',
  status: 'aktif',
  donemler: [donem, donem],
  kaynaklar: [],
  sonAktarim: null,
  ozet: '',
  hazirDonem: 2,
  bayatHucre: 0,
  eksikHucre: 0,
  ...fields,
});

// The second row shows that stale data changes the tone but not the text: both periods still count
// as ready.
test.each<[Partial<SirketSagligi>, string, string]>([
  [{}, '2/2 dönem hazır', 'success'],
  [{ bayatHucre: 1 }, '2/2 dönem hazır', 'warning'],
  [{ hazirDonem: 1, eksikHucre: 1 }, '1/2 dönem hazır', 'warning'],
  [{ hazirDonem: 0, eksikHucre: 2 }, 'Hazır dönem yok', 'danger'],
  [{ donemler: [], hazirDonem: 0 }, 'Dönem yok', 'neutral'],
])('%j reads "%s"', (fields, metin, ton) => {
  expect(saglikHucresi(sirket(fields))).toEqual({ metin, ton });
});

test('the summary names what waits, without the archived companies', () => {
  const arsivde = sirket({ status: 'arsiv', bayatHucre: 1 });
  // With only an archived row nothing live is left, so the headline takes its number from the
  // second argument.
  expect(sirketlerOzeti([arsivde], 1).headline).toBe('Etkin şirket yok; 1 şirket arşivde.');
  const bos = sirket({ donemler: [], hazirDonem: 0 });
  // The archived row has a stale cell, yet no stale warning is expected. The two periods both
  // belong to the first company, since the second has none.
  expect(sirketlerOzeti([sirket(), bos, arsivde], 1)).toEqual({
    headline: '2 şirket listeleniyor; 2 dönemden 2 tanesi hazır.',
    attention: ['1 şirketin hiç dönemi yok; veri yüklenemez.'],
    next: ['Dönemi olmayan şirketlerin kartından dönem ekleyin.'],
  });
});

test('companies are found by folded text within the archive filter; a program is named once', () => {
  const arsivde = sirket({ status: 'arsiv' });
  // The leading space is trimmed, and folding lets 'cinar' find 'Çınar Tekstil'.
  expect(suzSirketler([sirket(), arsivde], 'aktif', ' cinar')).toHaveLength(1);
  expect(suzSirketler([sirket(), arsivde], 'arsiv', '')).toEqual([arsivde]);
  expect(suzSirketler([sirket(), arsivde], 'tumu', 'ada')).toEqual([]);
  const kaynak = { id: '', ad: '', program: 'gms', programAdi: 'GMS.NET (MikroKom)' };
  // The same program twice gives one label, and the short name wins over programAdi.
  expect(kaynakRozetleri(sirket({ kaynaklar: [kaynak, kaynak] }))).toEqual(['kaynak: GMS']);
});

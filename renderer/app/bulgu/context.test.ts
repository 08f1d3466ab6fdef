/*
 * Checks how findings, counts and the state of the analysis become the notes of a summary. The
 * helpers build finished reads, so no query runs: `finding` makes a critical finding of period p,
 * and `context` passes such findings through baglamVerisiOlustur.
 */
import { expect, test } from 'vitest';
import type { Bulgu, BulguOzeti } from '#shared/contracts/denetim/bulgu.ts';
import type { SirketSagligi } from '#shared/contracts/kaynak/veri-sagligi.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { baglamVerisiOlustur, kritikEkstralari, okumaDurumu, ozetiZenginlestir } from './context.ts';
import { findingPlace } from './source-screen.ts';

const read = <Data>(data: Data) => ({ data, error: null });
/**
 * The zero for `yuksek` is there to show that an empty level gives no note.
 */
const counts = {
  acik: { toplam: 6, kritik: 1, yuksek: 0, orta: 2, dusuk: 2, bilgi: 1 },
} as BulguOzeti;
const finding = (id: string, over: Partial<Bulgu> = {}): Bulgu =>
  ({
    id,
    sourceType: 'veri_kalitesi',
    sourceRef: null,
    severity: 'kritik',
    periodId: 'p',
    runId: 'r',
    title: id,
    description: 'Neden',
    action: '',
    kaynakEtiketi: 'Kontrol',
    companyName: 'ADA',
    periodLabel: '2025',
    ...over,
  }) as Bulgu;

/**
 * `total` may exceed the number listed, as when the server sends only the first page. The first
 * finding is also put in the second list, so each use tests that it isn't shown twice.
 */
function context(durum: 'var' | 'yok' | 'bayat', listed: Bulgu[], total = listed.length) {
  const company = {
    companyId: 'c',
    donemler: [{ periodId: 'p', hucreler: { analiz: { durum } } }],
  } as unknown as SirketSagligi;
  return baglamVerisiOlustur({
    companyId: 'c',
    periodId: 'p',
    tumSirketler: false,
    matris: { data: { sirketler: [company] } },
    ozet: read(counts),
    kritikListe: read({ items: listed, total }),
    kaliteListe: read({ items: listed.slice(0, 1), total: 1 }),
  });
}

// Finding 2 belongs to period q and drops out, which leaves 1, 3, 4 and 5. Three are shown and one
// is over; 7 in total less the 5 listed adds two more, so 3 are counted.
test('critical findings of the period stand first, each once; the rest is counted', () => {
  const imbalance = finding('1', {
    sourceRef: 'data_quality_checks:BILANCO_DENKLIGI',
    title: 'Bilanço denk değil: aktif ile pasif arasında fark -1.234,56 ₺. Mizanı düzeltin.',
  });
  const listed = [imbalance, finding('2', { periodId: 'q' }), ...['3', '4', '5'].map((id) => finding(id))];
  const { kritik, kritikFazla } = kritikEkstralari(context('var', listed, 7));
  expect(kritik?.map(({ baslik, fark, neden }) => [baslik, fark, neden])).toEqual([
    ['Bilanço denk değil (aktif ile pasif eşit olmalıdır)', '-1.234,56 ₺', 'Mizanı düzeltin. Neden'],
    ['3', null, 'Neden'],
    ['4', null, 'Neden'],
  ]);
  expect(kritikFazla?.sayi).toBe(3);
});

// All five are known from the two lists together, so only the two beyond the box are left over.
// Counting against the critical list alone would add four more. The counts stay out, because their
// read failed although old data is there.
test('critical findings of the data check that the other list has no room for are counted once', () => {
  const [first, ...others] = ['1', '2', '3', '4', '5'].map((id) => finding(id));
  const { fazla, sayim } = baglamVerisiOlustur({
    companyId: undefined,
    periodId: undefined,
    tumSirketler: true,
    matris: { data: undefined },
    ozet: { data: counts, error: new Error('Bağlantı yok') },
    kritikListe: read({ items: first ? [first] : [], total: 5 }),
    kaliteListe: read({ items: others, total: 4 }),
  });
  expect([fazla, sayim]).toEqual([2, undefined]);
});

// The low level joins 2 low and 1 informational finding into 3. Without the general flag even a
// missing analysis gives no note.
test.each([
  ['bayat', true, true, [/son analizden sonra değişti/, /^1 .* kritik/, /^2 .* orta/, /^3 .* düşük/]],
  ['yok', true, false, [/analizi yapılmadı/]],
  ['var', true, false, []],
  ['yok', false, true, []],
] as const)('a period whose analysis is "%s" (general %s, home %s)', (durum, genelMi, sayimlar, expected) => {
  const { dikkat = [] } = ozetiZenginlestir({ neOluyor: [] }, context(durum, []), { genelMi, sayimlar });
  expect(dikkat.map(({ metin }) => metin)).toEqual(expected.map((text) => expect.stringMatching(text)));
});

test('a failure goes before a refusal, a refusal before loading', () => {
  const refused = { data: undefined, error: new ZvError('YETKI_YOK', 'Yetki yok') };
  const loading = { data: undefined, error: null };
  // The failure wins though it stands second, and its blank message is replaced by a fixed text.
  expect(okumaDurumu([refused, { data: undefined, error: new Error(' ') }])).toEqual({
    durum: 'okunamadi',
    neden: 'neden bildirilmedi',
  });
  expect(okumaDurumu([loading, refused]).durum).toBe('yetkisiz');
  expect(okumaDurumu([loading, read(1)]).durum).toBe('bekliyor');
});

// The place carries the finding's own run, company and period, so the ones chosen at the moment
// don't matter.
test('a finding of an earlier year opens its own result', () => {
  const finding = {
    sourceType: 'denetim_vdk',
    sourceRef: null,
    runId: 'K',
    companyId: 'A',
    periodId: '2024',
  } as const;
  expect(findingPlace(finding)).toMatchObject({ arama: { kayit: 'K' }, sirket: 'A', donem: '2024' });
});

/*
 * Pins down the foreign-currency support rules with small worked cases: rate dates, item values,
 * the position ratio, the support of a sale, limits, documents and the state of a file. The
 * fixtures kalem and sale are valid as they stand, and a table row spreads only its own change
 * over them, so a failure points at that change. Parameters come from short lists built by
 * version, never from a stored set, which lets a test leave one out to see what its absence does.
 */
import { expect, test } from 'vitest';
import { D } from '../../money/decimal.ts';
import { DD_KODLARI, destekOraniKodu, gerekliParametre } from '../../parametre/doviz/parametreler.ts';
import type { ParameterVersion } from '../../parametre/versions.ts';
import { belgeKontrol, odemeKontrol } from './belgeler.ts';
import { type DestekGirdisi, hesaplaDestek } from './destek.ts';
import { belirleDurum } from './dosya-durumu.ts';
import { degerleKalem, type KalemGirdisi } from './kalemler.ts';
import { hesaplaLimitDurumu, type LimitKaydi, type LimitKullanimi, limitDonemi } from './limit.ts';
import { hesaplaPayda, hesaplaPozisyon } from './pozisyon.ts';
import { ayEkle, kurTarihiSorunlari } from './tarihler.ts';

/**
 * Builds an approved parameter in force from 2026-10-26 with no end; rest comes last, so it can
 * replace any of these.
 */
const version = (code: string, value: string, rest: Partial<ParameterVersion> = {}): ParameterVersion => ({
  code,
  value,
  validFrom: '2026-10-26',
  basis: 'Talimat',
  status: 'ONAYLI',
  ...rest,
});

/**
 * The commission rate is left unapproved on purpose of the estimate cases below. The position
 * threshold starts on 1 January, before the other two, because the forms in these tests are dated
 * in March.
 */
const SET = [
  version(destekOraniKodu('ihracat'), '0.03'),
  version(DD_KODLARI.komisyonOrani, '1/8', { status: 'DOGRULANMALI' }),
  version(DD_KODLARI.azamiPozisyonOrani, '0.3', { validFrom: '2026-01-01' }),
];

// The third column lists every issue expected. 2 January 2026 is a Friday and the first working
// day, so it passes; 5 January is a working day too, but not the first. A form date that can't be
// read raises no issue about the rate's date.
test.each([
  ['2026-01-02', '2026-03-01', []],
  ['2026-01-01', '2026-03-01', ['1 Ocak resmî tatildir']],
  ['2026-01-03', '2026-03-01', ['hafta sonuna']],
  ['2026-01-05', '2026-03-01', ['ilk iş günü ocak']],
  ['2025-01-02', '2026-03-01', ['form düzenleme tarihinin yılında (2026) değil']],
  ['2028-01-04', '2028-01-03', ['sonra olamaz']],
  ['2026-02-30', '2026-03-01', ['okunamadı']],
  ['2026-05-05', 'bozuk', []],
])('a rate of %s in a form of %s', (kur, form, issues) => {
  // The whole list is compared, so an extra issue fails the case as much as a missing one.
  expect(kurTarihiSorunlari(kur, form)).toEqual(issues.map((issue) => expect.stringContaining(issue)));
});

// A day that the target month lacks falls back to its last day: 31 January plus one month is 28
// February. Part of a month, or a start date that doesn't exist, gives null.
test.each([
  ['2026-01-31', 1, '2026-02-28'],
  ['2024-02-29', 12, '2025-02-28'],
  ['2026-11-30', 3, '2027-02-28'],
  ['2026-01-31', 1.5, null],
  ['2026-02-30', 1, null],
])('%s and %d months is %s', (from, months, to) => expect(ayEkle(from, months)).toBe(to));

/**
 * Quoted for 100 units, so the item is worth 10,000 × 25 / 100 = 2,500 lira.
 */
const kalem: KalemGirdisi = {
  id: 'k1',
  tur: 'bankalar',
  aciklama: 'Vadesiz hesap',
  paraBirimi: 'JPY',
  tutar: D(10_000),
  kur: D(25),
  kurBirimi: 100,
  degerlemeTarihi: '2026-01-02',
  kurKaynagi: null,
  kaynakEtiketi: 'Elle girildi',
};

// The third row breaks two rules at once and expects both sentences, the unit's before the rate's,
// joined by one space. A changed order of checks in degerleKalem would fail it.
test.each([
  [{}, '2500', ''],
  [{ tur: 'verilen_cekler' }, '-2500', ''],
  [{ kurBirimi: 2.5, kur: D(0) }, undefined, 'pozitif bir tam sayı olmalıdır. Değerleme kuru sıfırdan büyük'],
  [{ tutar: D(-1) }, undefined, 'Tutarı artı olarak yazın.'],
  [{ degerlemeTarihi: null }, undefined, 'Kur tarihi yazılmamış'],
  [{ tur: 'alicilar' }, undefined, '"alicilar" türü 26.10.2026 tarihli talimattaki'],
  [{ tur: 'x' }, undefined, '"x" tanımlı bir kalem türü değil'],
])('an item with %o is worth %s', (change, value, note) => {
  // For a form of March 2026 the fixture's rate date, 2 January, raises no issue, so the notes
  // come from the change alone.
  const { tlKarsiligi } = degerleKalem({ ...kalem, ...change }, '2026-03-01');
  expect(tlKarsiligi.value?.toString()).toBe(value);
  expect(tlKarsiligi.note ?? '').toContain(note);
});

const girdi = (etiket: string, tutar: number | null) => ({
  etiket,
  kaynak: 'Beyanname',
  tutar: tutar === null ? null : D(tutar),
});

// The larger of the two amounts is the denominator, and one of them may be zero. One that is
// missing or negative leaves no value, even when the other is good: with null and 7 the result is
// not 7.
test.each([
  [0, 7, '7', ''],
  [9, 7, '9', ''],
  [null, 7, undefined, /^Satış girilmemiş;/],
  [null, null, undefined, /^Satış ve Aktif girilmemiş;/],
  [-1, 7, undefined, /^Satış eksi girilmiş;/],
  [0, 0, undefined, /sıfır paydayla/],
])('the denominator of %s and %s is %s', (b, c, value, reason) => {
  const reasons: string[] = [];
  expect(hesaplaPayda(girdi('Satış', b), girdi('Aktif', c), reasons).value?.toString()).toBe(value);
  expect(reasons.join()).toMatch(reason);
});

// The item is worth 12,000 × 25 / 100 = 3,000. Against the larger total, 10,000, that is exactly
// 0.3, the threshold, and still qualifies; against 9,999 it is just over and doesn't.
test('a company qualifies up to the threshold; an empty form only when the user says so', () => {
  const of = (change: object) =>
    hesaplaPozisyon(
      {
        kalemler: [{ ...kalem, tutar: D(12_000) }],
        formTarihi: '2026-03-01',
        netSatis: girdi('Satış', 10_000),
        aktifToplami: girdi('Aktif', 8000),
        kalemYokOnayi: false,
        ...change,
      },
      SET,
    );
  expect(of({})).toMatchObject({ uygunluk: 'uygun', nedenler: [] });
  expect(of({ netSatis: girdi('Satış', 9999) })).toMatchObject({ uygunluk: 'uygun_degil' });
  // Without items the ratio would be zero and qualify, so an empty form counts only once
  // kalemYokOnayi is set.
  expect(of({ kalemler: [] })).toMatchObject({ uygunluk: 'hesaplanamiyor' });
  expect(of({ kalemler: [], kalemYokOnayi: true })).toMatchObject({ uygunluk: 'uygun' });
  // The threshold begins on 2026-01-01, one day after this form, so no version is in force and the
  // last reason names its code.
  expect(of({ formTarihi: '2025-12-31' }).nedenler.at(-1)).toContain(DD_KODLARI.azamiPozisyonOrani);
});

/**
 * The form of 10 August is three months old on the day of the sale, the last day on which it still
 * holds. Both rests are large enough for the sale.
 */
const sale: DestekGirdisi = {
  tur: 'ihracat',
  islemTarihi: '2026-11-10',
  paraBirimi: 'USD',
  tutar: D(10_000),
  kur: D('40.5'),
  kurBirimi: 1,
  kurKaynagi: null,
  komisyonOrani: null,
  kesintiler: [
    { ad: 'Masraf', tutar: D('100.25'), dogrulandi: true },
    { ad: 'Vergi', tutar: D(7), dogrulandi: false },
  ],
  anaparaLehtari: null,
  destekLehtari: null,
  kalanSatisLimiti: D(500_000),
  kalanDestekTavani: D(20_000),
  formTarihi: '2026-08-10',
  dayanakTarihi: null,
};

// 10,000 × 40.5 = 405,000; 3 % of it is 12,150; an eighth of that, 1,518.75, is the commission.
// Only the proved deduction of 100.25 comes off as well, which leaves 10,531. The 7 without proof
// is not subtracted.
test('the support of a sale: unproved deductions stay in, an unapproved rate makes an estimate', () => {
  const { talep, limitDurumu, uyarilar, kosulIhlalleri, parametreler, tahsilat } = hesaplaDestek(sale, SET);
  // Object.values follows the order in which hesaplaDestek builds talep, so moving its fields
  // breaks this list.
  expect(Object.values(talep).map(({ value, status }) => `${value} ${status}`)).toEqual([
    '405000 kesin',
    '12150 tahmini',
    '1518.75 tahmini',
    '100.25 kesin',
    '10531 tahmini',
  ]);
  expect([limitDurumu, kosulIhlalleri, tahsilat.toplam?.value?.toString()]).toEqual([
    'yeterli',
    [],
    '415531',
  ]);
  expect(uyarilar.join()).toContain(`Doğrulanmamış parametreyle hesaplandı (${DD_KODLARI.komisyonOrani})`);
  expect(parametreler.map(({ status }) => status)).toEqual(['Yürürlükte', 'Doğrulanmalı']);
});

// The amount that fits is rounded down to the cent: 7,407.41 × 40.5 would be 300,000.105, over the
// limit. A rest already below zero settles the matter even when the other is unknown; a rest that
// is enough does not, and neither do rests known only in part.
test.each<[Partial<DestekGirdisi>, object]>([
  // 300,000 / 40.5 = 7,407.407…; 6,000 / 3 % / 40.5 = 4,938.27…
  [{ kalanSatisLimiti: D(300_000) }, { baglayiciLimit: 'satis', sigan: '7407.4' }],
  [
    { kalanSatisLimiti: D(300_000), kalanDestekTavani: D(6000) },
    { baglayiciLimit: 'destek', sigan: '4938.27' },
  ],
  [
    { kalanSatisLimiti: D(-5), kalanDestekTavani: null },
    { limitDurumu: 'asiyor', sigan: undefined },
  ],
  [{ kalanDestekTavani: null }, { limitDurumu: 'bilinmiyor' }],
  [{ kalanKismi: true }, { limitDurumu: 'bilinmiyor' }],
])('a sale against the rests %o', (change, expected) => {
  const result = hesaplaDestek({ ...sale, ...change }, SET);
  // The fitting amount is lifted to the top as text, so that the rows can compare it without
  // building a Decimal.
  expect({ ...result, sigan: result.teorik?.satisTutariParaBirimi.value?.toString() }).toMatchObject(
    expected,
  );
});

// SET holds a support rate for ihracat alone, so hizmet finds none. The lira amount needs just the
// exchange rate and survives; the net support and the check against the limits do not.
test('without a rate of support the sale still has its lira amount, and says what to enter', () => {
  const { talep, tahsilat, uyarilar, limitDurumu } = hesaplaDestek({ ...sale, tur: 'hizmet' }, SET);
  expect([talep.satisTl.value?.toString(), tahsilat.anapara.value?.toString()]).toEqual(['405000', '405000']);
  expect([talep.netDestek.value, limitDurumu]).toEqual([null, 'bilinmiyor']);
  expect(uyarilar.at(-1)).toContain('(DD_DESTEK_ORANI_HIZMET) 10.11.2026 tarihinde geçerli değeri yok');
  expect(hesaplaDestek({ ...sale, kur: null }, SET).talep.satisTl.value).toBeNull();
});

// Each pair of dates sits on a boundary. The form of 10 August covers a sale on 10 November but
// not on the 11th. From 14 May to 10 November is 180 days, which is allowed; from 13 May it is
// 181. Names that differ only in case, spaces and dots are one payee.
test.each<[Partial<DestekGirdisi>, number, number]>([
  [{ islemTarihi: '2026-11-11' }, 1, 0],
  [{ formTarihi: '2026-11-11' }, 0, 1],
  [{ tur: 'hizmet', dayanakTarihi: '2026-05-14' }, 0, 0],
  [{ tur: 'hizmet', dayanakTarihi: '2026-05-13' }, 1, 0],
  [{ tur: 'hizmet' }, 0, 1],
  [{ anaparaLehtari: 'Ada', destekLehtari: ' Bora' }, 0, 1],
  [{ anaparaLehtari: 'Işık A.Ş.', destekLehtari: ' IŞIK AŞ ' }, 0, 0],
  [{ tur: 'ihracat_aracili', anaparaLehtari: 'Ada', destekLehtari: 'Bora' }, 0, 0],
])('a sale with %o breaks %d conditions and earns %d warnings', (change, violations, warnings) => {
  // These rates are all approved and cover the three kinds used, so the counts show the conditions
  // and not gaps in the parameters.
  const rates = (['ihracat', 'hizmet', 'ihracat_aracili'] as const).map((tur) =>
    version(destekOraniKodu(tur), '0.03'),
  );
  const result = hesaplaDestek({ ...sale, ...change }, [...rates, version(DD_KODLARI.komisyonOrani, '0')]);
  expect([result.kosulIhlalleri.length, result.uyarilar.length]).toEqual([violations, warnings]);
});

// The coefficient starts on 2026-10-26 without an end. It still applies by date in 2027, yet the
// period there must be the full calendar year.
test('a first period without an end closes with its year', () => {
  const first = [version(DD_KODLARI.kistDonemKatsayisi, '0.2')];
  expect(limitDonemi('2026-11-10', first)).toEqual({
    baslangic: '2026-10-26',
    bitis: '2026-12-31',
    kist: true,
  });
  expect(limitDonemi('2027-01-01', first)).toEqual({
    baslangic: '2027-01-01',
    bitis: '2027-12-31',
    kist: false,
  });
});

/**
 * A confirmation of the support limit by default; rest turns it into outside use or into an entry
 * of the other limit.
 */
const entry = (tarih: string, tutar: number, rest: Partial<LimitKaydi> = {}): LimitKaydi => ({
  id: `${tarih}-${tutar}`,
  limitTuru: 'destek',
  kayitTuru: 'teyit',
  tutar: D(tutar),
  tarih,
  kaynak: 'banka',
  referans: null,
  ...rest,
});
/**
 * The day of recording is fixed and differs from the day of the sale, so a limit that counted by
 * the wrong one would show here.
 */
const use = (satisTarihi: string, satisTl: number, brutDestek: number | null): LimitKullanimi => ({
  id: satisTarihi,
  durum: 'gerceklesti',
  tarih: '2026-12-01',
  satisTarihi,
  satisTl: D(satisTl),
  brutDestek: brutDestek === null ? null : D(brutDestek),
  etiket: `Satış ${satisTarihi}`,
});

// No coefficient is given, so the period is the calendar year. The confirmation of 20 November
// wins: 900 − 110 − 70 = 720. The sale of 2025 and the entry for the other limit stay out.
test('a limit counts the newest confirmation, and only the use of its own period', () => {
  const of = (change: object = {}) =>
    hesaplaLimitDurumu({
      limitTuru: 'destek',
      kayitlar: [
        entry('2026-11-20', 900),
        entry('2026-11-01', 5000),
        entry('2026-11-21', 70, { kayitTuru: 'harici_kullanim' }),
        entry('2026-11-25', 8000, { limitTuru: 'satis' }),
      ],
      kullanimlar: [use('2025-12-31', 1, 400), use('2026-11-10', 3000, 110)],
      asOf: '2026-12-05',
      parametreler: [version(DD_KODLARI.teyitGecerlilikGun, '15')],
      ...change,
    });
  const summary = ({ kalan, teyitGuncel }: ReturnType<typeof of>) => [
    kalan.value?.toString(),
    kalan.status,
    teyitGuncel,
  ];
  // 5 December is 15 days after the confirmation, the last day it is current; the next day it is
  // old, though the amount stays the same.
  expect(summary(of())).toEqual(['720', 'tahmini', 'guncel']);
  expect(summary(of({ asOf: '2026-12-06' }))).toEqual(['720', 'tahmini', 'eski']);
  expect(summary(of({ parametreler: [] }))).toEqual(['720', 'tahmini', 'denetlenmiyor']);
  // On 19 November the 900 lies in the future, so the 5,000 of 1 November applies: 5,000 − 110 −
  // 70 = 4,820. The outside use of 21 November counts already, as it falls in the same period.
  expect(summary(of({ asOf: '2026-11-19' }))).toEqual(['4820', 'tahmini', 'eski']);
  // Neither the confirmation nor the use of 2026 carries over, so the full amount of the
  // instruction is left.
  const nextYear = of({ asOf: '2027-01-02', parametreler: [version(DD_KODLARI.azamiDestek, '60000')] });
  expect(summary(nextYear)).toEqual(['60000', 'tahmini', 'yok']);
  // The unknown support counts as nothing, 900 − 70 = 830, and the result is marked as partial.
  expect(summary(of({ kullanimlar: [use('2026-11-10', 3000, null)] }))).toEqual(['830', 'kismi', 'guncel']);
  expect(summary(of({ kayitlar: [] }))).toEqual([undefined, 'eksik', 'yok']);
});

// 100,000 × 0.2 = 20,000 for the first period, less the sale of 3,000. The sale's unknown support
// doesn't matter here, because this limit counts the lira amount.
test('without a confirmation the instruction’s amount stands in, in the first period by its part', () => {
  const state = hesaplaLimitDurumu({
    limitTuru: 'satis',
    kayitlar: [],
    kullanimlar: [use('2026-11-10', 3000, null)],
    asOf: '2026-12-05',
    parametreler: [version(DD_KODLARI.azamiSatis, '100000'), version(DD_KODLARI.kistDonemKatsayisi, '0.2')],
  });
  expect([state.limitKaynagi, state.teyitliLimit.value?.toString(), state.kalan.value?.toString()]).toEqual([
    'mevzuat',
    '20000',
    '17000',
  ]);
});

// Three months from 30 November end on 28 February; that day is still in time and 1 March is late.
// Without the parameter there is no last day, so nothing is late. The draft form is the one
// missing document in each case.
test('a draft is no document; only an advance payment has a last day', () => {
  const of = (
    tur: 'ihracat' | 'ihracat_pesin',
    bugun: string,
    set = [version(DD_KODLARI.pesinBelgeSuresiAy, '3')],
  ) => ({
    ...belgeKontrol({
      tur,
      islemTarihi: '2026-11-30',
      bugun,
      kayitlar: [
        { kod: 'pozisyon_formu', durum: 'taslak_hazir' },
        { kod: 'gumruk_beyannamesi', durum: 'kayitli' },
      ],
      parametreler: set,
    }),
    odeme: odemeKontrol({ tur, islemTarihi: '2026-11-30', bugun, odemeKaydiVar: false, parametreler: set })
      .gecikti,
  });
  expect(of('ihracat_pesin', '2027-02-28')).toMatchObject({ eksikSayisi: 1, gecikenSayisi: 0, odeme: false });
  expect(of('ihracat_pesin', '2027-03-01')).toMatchObject({ eksikSayisi: 1, gecikenSayisi: 1, odeme: true });
  expect(of('ihracat_pesin', '2027-03-01', [])).toMatchObject({ gecikenSayisi: 0, odeme: false });
  expect(of('ihracat', '2030-01-01')).toMatchObject({ eksikSayisi: 1, gecikenSayisi: 0, odeme: false });
});

// The base state passes every check, so each change shows one step of the order in belirleDurum.
// With a document and the confirmation both missing, the document comes first.
test('what a file lacks first decides its state; only its own sales ask for parameters', () => {
  const state = {
    uygunluk: 'uygun',
    hesapEksikSayisi: 0,
    eksikBelgeSayisi: 0,
    limitTeyidiVar: true,
    limitTeyidiGuncel: true,
  } as const;
  expect(belirleDurum(state)).toBe('on_degerlendirme');
  expect(belirleDurum({ ...state, limitTeyidiGuncel: false })).toBe('banka_teyidi_bekliyor');
  expect(belirleDurum({ ...state, eksikBelgeSayisi: 1, limitTeyidiVar: false })).toBe('belge_bekliyor');
  expect(belirleDurum({ ...state, hesapEksikSayisi: 1, kosulIhlaliSayisi: 1 })).toBe('hesaplanamiyor');
  // With ihracat_pesin as the only kind in the file, the rate of ihracat is not asked for, while
  // the position threshold is.
  const needed = (code: string) => gerekliParametre(code, new Set(['ihracat_pesin']));
  expect([
    needed(destekOraniKodu('ihracat_pesin')),
    needed(destekOraniKodu('ihracat')),
    needed(DD_KODLARI.pesinBelgeSuresiAy),
    needed(DD_KODLARI.azamiPozisyonOrani),
    needed(DD_KODLARI.azamiSatis),
  ]).toEqual([true, false, true, true, false]);
});

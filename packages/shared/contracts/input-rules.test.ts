/*
 * Checks the input rules of several write contracts by parsing alone, without running a handler.
 * Each case starts from a smallest accepted input, changes a few fields and compares the full list
 * of issues with the expected one. A last test checks the values that parsing fills in or
 * rewrites.
 */
import { expect, test } from 'vitest';
import type { z } from 'zod';
import { veriAkisiIslemKaydet } from './belge/veri-akisi-islem.ts';
import { tahsilatSozuEkle } from './musteri/tahsilat-sozu.ts';
import { gorevDonustur } from './takvim/gorev.ts';
import { argeIndMerkezKaydet } from './tesvik/arge/centers.ts';
import { destekKatalogEkKaydet } from './tesvik/destek/catalogue-entries.ts';
import { destekDestekKaydet } from './tesvik/destek/supports.ts';
import { destekSurumKaydet } from './tesvik/destek/versions.ts';

/**
 * The same ULID serves as company, program, version and call id, since parsing can only judge its
 * form.
 */
const id = '01JNQ0000AXXXXXXXXXXXXXXX8';
const companyId = id;

const gorev = {
  companyId,
  kaynak: 'hesap-risk',
  kaynakAnahtari: 'a:1',
  baslik: 'Adat hesapla',
  kaynakBaglantisi: '/',
};
const soz = { companyId, unvan: 'Ada', tarih: '2026-01-15', tutarMinor: 1 };
/**
 * The counts agree with each other: one accepted row and one identity. Raising `acceptedCount` to
 * 3 therefore breaks the rule on identities. The total is a number here but a text inside
 * `summary`.
 */
const islem = {
  companyId,
  kind: 'cek',
  periodKey: null,
  fileName: 'a.csv',
  fileSha256: 'a'.repeat(64),
  currency: 'TRY',
  rowCount: 1,
  acceptedCount: 1,
  errorCount: 0,
  duplicateCount: 0,
  totalMinor: 5,
  totalStatus: 'girilmedi',
  declaredTotalMinor: null,
  mapping: { tutar: 0, not: null },
  summary: {
    kind: 'cek',
    fileName: 'a.csv',
    companyLabel: '',
    periodLabel: '',
    currency: 'TRY',
    totalRows: 1,
    acceptedRows: 1,
    errorRows: 0,
    duplicateInFileRows: 0,
    duplicateHistoryRows: 0,
    blankRows: 0,
    totalStatus: 'girilmedi',
    totalMinor: '5',
    differenceAcceptedReason: null,
    sentences: [],
  },
  identities: [{ identity: 'a', rowNo: 2 }],
};
const surum = { programId: id, versionLabel: '1' };
/**
 * Has neither an amount nor a state. Adding an amount of 0 is refused until a state is chosen,
 * which shows that 0 counts as an amount entered and not as a missing one.
 */
const destek = { companyId, title: 'Hibe', benefitKind: 'hibe' };
/**
 * This and `kademe` go to the same contract, where `target` tells which kind of entry is meant and
 * so which other fields apply.
 */
const sonTarih = { target: 'son-tarih', callId: id, kind: 'basvuru', dueOn: '2026-01-15' };
/**
 * `tierNo` sits right on its upper bound: 20 is accepted here and 21 is refused in the cases.
 */
const kademe = { target: 'kademe-satiri', versionId: id, tierNo: 20, fromCount: 1, rateText: '0.75' };
const merkez = { companyId, centerKind: 'arge_merkezi', name: 'Ar-Ge', minimumRoles: [] };

/**
 * Each row holds a contract, an accepted input, the change and the issues as "path: message". An
 * empty list means that the change is accepted too, as with the negative totals of `islem`. Where
 * two issues are expected, their order counts.
 */
const cases: [{ name: string; input: z.ZodType }, base: object, changed: object, issues: string[]][] = [
  [gorevDonustur, gorev, { baslik: ' ab ' }, ['baslik: Görev başlığı en az 3 karakter olmalıdır.']],
  [
    gorevDonustur,
    gorev,
    { kaynakBaglantisi: 'analiz' },
    ['kaynakBaglantisi: Kaynak bağlantısı "/" ile başlamalıdır.'],
  ],
  [tahsilatSozuEkle, soz, { tutarMinor: 0 }, ['tutarMinor: Söz verilen tutar sıfırdan büyük olmalıdır.']],
  [
    tahsilatSozuEkle,
    soz,
    { unvan: ' ', alacakTuru: 'fatura' },
    [
      'unvan: Müşteriyi seçin ya da cari unvanını yazın.',
      'alacakNo: Fatura için fatura numarasını yazın; numarası yoksa "Serbest tutar" seçin.',
    ],
  ],
  [veriAkisiIslemKaydet, islem, { totalMinor: -5, declaredTotalMinor: -5 }, []],
  [
    veriAkisiIslemKaydet,
    islem,
    { fileSha256: 'A'.repeat(64) },
    ['fileSha256: Dosya özeti 64 haneli onaltılık metin olmalıdır.'],
  ],
  [
    veriAkisiIslemKaydet,
    islem,
    { totalStatus: 'fark', acceptedCount: 3 },
    [
      'differenceReason: Toplam farkı varsa farkı kabul etme gerekçesi yazılmalıdır.',
      'identities: Satır kimliği sayısı uygulanan satır sayısıyla aynı olmalıdır.',
    ],
  ],
  [
    destekSurumKaydet,
    surum,
    { documentHash: '  ' },
    ['documentHash: Belge özeti 64 karakterlik SHA-256 olmalıdır.'],
  ],
  [
    destekSurumKaydet,
    surum,
    { effectiveFrom: '2026-01-02', effectiveTo: '2026-01-01' },
    ['effectiveTo: Bitiş tarihi yürürlük tarihinden önce olamaz.'],
  ],
  [
    destekDestekKaydet,
    destek,
    { amountMinor: 0 },
    [
      'amountState: Tutar girildiyse durumu "Ön hesap" ya da "Kesinleşti" seçin; "Bilinmiyor" iken tutar boş olmalıdır.',
    ],
  ],
  [
    destekDestekKaydet,
    destek,
    { amountState: 'on_hesap', periodFrom: '2026-01-02', periodTo: '2026-01-01' },
    [
      'amountMinor: Tutarı ön hesap ya da kesin olarak işaretlediniz; tutarı girin ya da durumu "Bilinmiyor" yapın.',
      'periodTo: Dönem bitişi başlangıçtan önce olamaz.',
    ],
  ],
  [destekKatalogEkKaydet, kademe, { tierNo: 21 }, ['tierNo: En fazla 20 olabilir.']],
  [
    destekKatalogEkKaydet,
    sonTarih,
    { dueOn: '15.01.2026' },
    ['dueOn: Tarih GG.AA.YYYY biçiminde seçilmelidir.'],
  ],
  [
    argeIndMerkezKaydet,
    merkez,
    { filePhase: 'denetimde', staffParamCode: 'arge_5746' },
    [
      'certificateRef: Belgelendi ve sonraki aşamalar için merkez belge numarası yazılmalıdır; başvuru yapılmış olması belge anlamına gelmez.',
      'staffParamCode: Parametre kodu büyük harf, rakam ve alt çizgiden oluşmalıdır (ör. Parametreler ekranındaki kod).',
    ],
  ],
];

test.each(cases)('$name accepts $1 but with $2 says $3', ({ input }, base, changed, issues) => {
  // Proves first that the base passes, so that the issues below can only come from the change.
  expect(input.safeParse(base).error).toBeUndefined();
  // The merge is shallow: a change to a nested object such as `summary` would replace it whole, so
  // it would have to bring all its fields.
  const { error } = input.safeParse({ ...base, ...changed });
  // An accepted input has no error, and `?? []` turns that into the empty list that such a row
  // expects.
  expect((error?.issues ?? []).map(({ path, message }) => `${path.join('.')}: ${message}`)).toEqual(issues);
});

test('what a caller leaves out reaches the handler as its usual value', () => {
  expect(tahsilatSozuEkle.input.parse(soz)).toMatchObject({
    alacakTuru: 'serbest',
    para: 'TRY',
    kanal: 'telefon',
  });
  // 'AB' repeated 32 times gives the 64 characters of a SHA-256 and comes out in lower case,
  // whereas `fileSha256` of `veriAkisiIslemKaydet` refuses capitals. A hash left out becomes null,
  // so the handler never meets undefined.
  const hashOf = (documentHash?: string) =>
    destekSurumKaydet.input.parse({ ...surum, documentHash }).documentHash;
  expect([hashOf('AB'.repeat(32)), hashOf(''), hashOf()]).toEqual(['ab'.repeat(32), null, null]);
});

/*
 * Describes the forms for depreciation, revaluation and the rediscounting of notes, each with its
 * fields, blank values and a sample. Only the rediscount form makes offers: it can fill its lines
 * from a portfolio of single notes or from account balances. The two sources cover the same notes,
 * so taking one has to remove what the other put there. Rows built by an offer start from
 * `toValues` on the field list, which keeps them in the same shape as rows typed by hand.
 */
import { minorToMoneyText } from '#shared/text/money-input.ts';
import {
  AMORTISMAN_YONTEMI_ADLARI,
  REESKONT_FAIZ_KAYNAGI_ADLARI,
  YENIDEN_DEGERLEME_TURU_ADLARI,
} from '#shared/vergi/degerleme/inputs.ts';
import { REESKONT_HESAP_TANIMLARI, REESKONT_HESAPLARI } from '#shared/vergi/degerleme/rediscount-accounts.ts';
import { FAYDALI_OMUR_LISTESI, faydaliOmurSatiri } from '#shared/vergi/degerleme/useful-lives.ts';
import { toValues } from '../form/conversion.ts';
import {
  choice,
  date,
  flag,
  is,
  list,
  money,
  number,
  rate,
  required,
  rowsOf,
  section,
  sourceRun,
  text,
  year,
} from '../form/fields.ts';
import { type FormOf, moneyText, type Offer } from '../form/tool-form.ts';
import type { Portfolio } from '../form/use-portfolio.ts';

/**
 * A function and not a shared field because the starting value differs: `reeskont` begins with 360
 * days and `adat` with 365.
 */
export const gunEsasi = (initial: string) =>
  choice('gunEsasi', 'Gün esası', { 360: '360 gün', 365: '365 gün' }, { literal: true, initial });

export const amortisman: FormOf<'amortisman'> = {
  fields: [
    year(),
    list(
      'varliklar',
      'Kıymetler',
      [
        text('ad', 'Kıymet', required),
        money('maliyetMinor', 'Maliyet', required),
        date('iktisapTarihi', 'Kullanıma alındığı tarih', required),
        choice(
          'listeSira',
          'Faydalı ömür listesi',
          FAYDALI_OMUR_LISTESI.map(({ sira, ad }) => ({ value: sira, label: ad })),
          { empty: 'Listede yok' },
        ),
        number('elleOmur', 'Faydalı ömür (yıl)', {
          // Asked both when no list entry is chosen and when the chosen entry has no life code of
          // its own. In the sample the second asset isn't on the list and gives 8 years by hand.
          when: ({ listeSira }) => !faydaliOmurSatiri(listeSira)?.omurKodu,
          ...required,
        }),
        choice('yontem', 'Yöntem', AMORTISMAN_YONTEMI_ADLARI),
        flag('binekKist', 'İlk yıl kıst amortisman', {
          initial: true,
          // Only for assets the list marks as `binek`; without a list entry the question stays
          // hidden.
          when: ({ listeSira }) => faydaliOmurSatiri(listeSira)?.binek ?? false,
        }),
        flag('dogrudanGider', 'Doğrudan gider yazılsın'),
        section(
          'Enflasyon düzeltmesi',
          [
            money('duzeltilmisMaliyetMinor', 'Düzeltilmiş maliyet'),
            money('duzeltilmisBirikmisMinor', 'Düzeltilmiş birikmiş amortisman', {
              hint: 'Hesap yılının başındaki tutar.',
            }),
          ],
          { folded: true },
        ),
      ],
      { row: 'Kıymet' },
    ),
  ],
  blank: (yil) => ({ yil, varliklar: [{}] }),
  sample: {
    yil: 2026,
    varliklar: [
      { ad: 'Büro mobilyası', listeSira: '3.1', maliyetMinor: 340_000_00, iktisapTarihi: '2025-05-12' },
      {
        ad: 'Paketleme makinesi',
        elleOmur: 8,
        maliyetMinor: 2_750_000_00,
        iktisapTarihi: '2024-09-03',
        yontem: 'azalan',
      },
    ],
  },
};

/**
 * An empty `elleOran` isn't zero: it means the year's own revaluation rate.
 */
export const yenidenDegerleme: FormOf<'yenidenDegerleme'> = {
  fields: [
    choice('tur', 'Değerleme türü', YENIDEN_DEGERLEME_TURU_ADLARI),
    year(),
    rate('elleOran', 'Oran', { hint: 'Boşsa yılın yeniden değerleme oranı alınır.' }),
    flag('enflasyonDuzeltmesiVar', 'Bu yıl enflasyon düzeltmesi yapıldı'),
    list(
      'kiymetler',
      'Kıymetler',
      [
        text('ad', 'Kıymet', required),
        money('defterDegeriMinor', 'Defter değeri', required),
        money('birikmisAmortismanMinor', 'Birikmiş amortisman'),
        rate('amortismanOrani', 'Amortisman oranı', { hint: 'Yıllık ek amortismanı görmek için.' }),
      ],
      { row: 'Kıymet' },
    ),
  ],
  blank: (yil) => ({ yil, kiymetler: [{}] }),
  sample: {
    yil: 2026,
    kiymetler: [
      {
        ad: 'Üretim hattı',
        defterDegeriMinor: 6_400_000_00,
        birikmisAmortismanMinor: 1_920_000_00,
        amortismanOrani: '0.1',
      },
    ],
  },
};

/**
 * The remaining time comes from a due date or from a number of days; entering `vade` hides
 * `kalanGun`, so the two don't compete. The note's own interest depends on a choice made for the
 * whole form, which is why its condition reads the second argument.
 */
const NOTE = [
  choice(
    'hesap',
    'Hesap',
    REESKONT_HESAPLARI.map((value) => ({ value, label: REESKONT_HESAP_TANIMLARI.value[value].ad })),
  ),
  money('nominalMinor', 'Nominal değer', required),
  date('vade', 'Vade'),
  number('kalanGun', 'Kalan gün', { hint: 'Vade yerine ortalama gün.', when: ({ vade }) => !vade }),
  rate('senetFaizi', 'Senetteki yıllık faiz', { when: (_, form) => form.faizKaynagi === 'senet' }),
  text('aciklama', 'Açıklama'),
];

/** The notes one by one, in place of the form's lines; those that can't be taken are named. */
function portfolioOffers({ satirlar, eksik }: Portfolio): Offer[] {
  // The template comes first so that fields the portfolio doesn't know still exist on the row. The
  // amount arrives as a number in minor units and becomes text, as the form holds money.
  const lines = satirlar.map(({ hesap, nominalMinor, vade, aciklama }) => ({
    ...toValues(NOTE),
    hesap,
    nominalMinor: minorToMoneyText(nominalMinor),
    vade,
    aciklama,
  }));
  const notes: Offer = {
    label: 'Senet portföyü (formdaki satırların yerine)',
    detail: `${lines.length} senet`,
    // Ignores the current values on purpose: the portfolio replaces the whole list, lines typed by
    // hand included.
    take: () => ({ satirlar: lines }),
  };
  // An empty portfolio makes no offer, as taking it would clear the form. Notes that can't be used
  // appear with their reason and without `take`.
  return [
    ...(lines.length ? [notes] : []),
    ...eksik.map(({ senetNo, neden }) => ({ label: `Senet ${senetNo} alınamaz: ${neden}` })),
  ];
}

export const reeskont: FormOf<'reeskont'> = {
  fields: [
    sourceRun,
    date('degerlemeTarihi', 'Değerleme tarihi', required),
    choice('faizKaynagi', 'Faiz oranı', REESKONT_FAIZ_KAYNAGI_ADLARI, {
      hint: 'Oranı yazılı olmayan döviz senedini ayrı hesaplayın: LİBOR ya da yerini alan oran elle girilir (VUK md. 280).',
    }),
    rate('elleOran', 'Yıllık oran', { ...required, ...is('faizKaynagi', 'elle') }),
    gunEsasi('360'),
    list('satirlar', 'Senetler', NOTE, { row: 'Senet' }),
  ],
  // Takes the fourth argument, the valuation date; the year, today and the month aren't needed.
  blank: (_yil, _today, _month, degerlemeTarihi) => ({ degerlemeTarihi, satirlar: [{}] }),
  sample: {
    degerlemeTarihi: '2026-06-30',
    satirlar: [
      { hesap: '121', nominalMinor: 850_000_00, vade: '2026-09-28', aciklama: 'Müşteri senedi' },
      { hesap: '321', nominalMinor: 320_000_00, vade: '2026-08-14', aciklama: 'Satıcıya verilen senet' },
    ],
  },
  offers: ({ alanlar, run }, _, portfolio) => [
    ...(portfolio ? portfolioOffers(portfolio) : []),
    // An account's balance holds all of its notes: beside them it would count them twice.
    ...alanlar.map(({ key, label, figure }): Offer => {
      // Drops the leading letter of the key: `h121` becomes account `121`.
      const hesap = key.slice(1);
      return {
        label: `${label} (satırlarının yerine)`,
        figure,
        // Keeps rows that have an amount and belong to another account, then appends the balance
        // as one row. With the sample's notes on 121 and 321 and a 121 balance of 900,000.00, the
        // 321 note stays first and the 850,000.00 note gives way to the balance. Blank rows go
        // too, so the starting row doesn't linger. The balance brings no due date.
        take: (values) => ({
          kaynakRunId: run?.id,
          satirlar: [
            ...rowsOf(values, 'satirlar').filter((row) => row.nominalMinor && row.hesap !== hesap),
            { ...toValues(NOTE), hesap, nominalMinor: moneyText(figure), aciklama: label },
          ],
        }),
      };
    }),
  ],
};

// What the wizard sends, and what it tells of the answer.
import { awaitedInputs, type CalcStep, type NextAction } from '#kit/wizard/engine/result.ts';
import { setFieldValue, valuesOf, type WizardState } from '#kit/wizard/engine/state.ts';
import type { DdBelge, DdDestek, DdParametreSatiri } from '#shared/contracts/tesvik/doviz/file-state.ts';
import { usedParameterText } from '#shared/parametre/used-parameter.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { formatMoney } from '#shared/text/display.ts';
import { exchangeRateOf } from '#shared/text/exchange-rate.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';
import { moneyTextToMinor, textOrNull } from '../../kit/convert.ts';
import { commissionOf, rateUnitOf, type SaleFields } from '../formlar/sale-draft.ts';
import { DOVIZ_SIHIRBAZI, saleKindOf } from './definition.ts';

export type WizardReading =
  { ok: true; sale: SaleFields } | { ok: false; cause: 'eksik' | 'hata'; message: string };

/**
 * Reads in a fixed order: inputs the engine still awaits, then the amount, then the rest of the
 * sale. The converters therefore run only once nothing is pending. Whatever they throw inside the
 * try comes back as a 'hata' reading, so calculate and save in SaleWizard can simply test `ok`.
 */
export function readWizard(state: WizardState): WizardReading {
  const pending = awaitedInputs(DOVIZ_SIHIRBAZI, state);
  if (pending) return { ok: false, cause: 'eksik', message: pending };
  try {
    const values = valuesOf(state);
    // A key nobody filled in reads as '', so the converters that take text never receive
    // undefined. The optional fields passed to textOrNull are read from values directly.
    const text = (key: string) => values[key] ?? '';
    const amountMinor = moneyTextToMinor(text('tutar'));
    // The falsy test refuses an amount of 0 as well as null, and it also narrows the type to a
    // number for the sale built below.
    if (!amountMinor)
      return { ok: false, cause: 'hata', message: 'Satılan döviz tutarı sıfırdan büyük olmalıdır.' };
    // A deduction exists only by its name. With a blank name, or one of spaces alone, a typed
    // amount is ignored and the list of deductions stays empty. The test further down compares
    // with null, so a named deduction of 0 is still sent.
    const deduction = text('kesintiAd').trim() ? moneyTextToMinor(text('kesintiTutar')) : null;
    // The defaults matter here: an empty currency becomes USD, and a deduction is verified only on
    // the exact answer 'evet', so an unanswered question counts as not verified. The bank goes out
    // as text alone, with bankId null.
    return {
      ok: true,
      sale: {
        kind: saleKindOf(values.islemTuru),
        saleDate: text('islemTarihi'),
        basisDate: textOrNull(values.dayanakTarihi),
        currency: text('paraBirimi') || 'USD',
        amountMinor,
        rate: exchangeRateOf(text('kur')),
        rateUnit: rateUnitOf(text('kurBirimi')),
        rateSource: textOrNull(values.kurKaynagi),
        bankId: null,
        bankName: textOrNull(values.bankaAdi),
        principalBeneficiary: textOrNull(values.anaparaLehtari),
        supportBeneficiary: textOrNull(values.destekLehtari),
        commissionRate: commissionOf(text('komisyon')),
        deductions:
          deduction === null
            ? []
            : [
                {
                  name: text('kesintiAd').trim(),
                  amountMinor: deduction,
                  verified: values.kesintiDogrulandi === 'evet',
                },
              ],
      },
    };
  } catch (error) {
    // The text of a thrown Error reaches the user as it is. The general sentence serves for an
    // Error without text and for thrown values that are not Errors.
    const message = error instanceof Error && error.message ? error.message : 'Girdiler okunamadı.';
    return { ok: false, cause: 'hata', message };
  }
}

/**
 * Tests for null rather than falsiness, so a figure of 0 is shown as money. Only a null figure
 * brings missingReason, taken from its note; otherwise the spread of false adds no key at all.
 */
const stepOf = (label: string, formula: string, figure: FigureDto): CalcStep => ({
  label,
  formula,
  valueText: figure.value === null ? null : formatMoney(figure.value),
  ...(figure.value === null && { missingReason: figure.note }),
});

export function calculationSteps(calculation: DdDestek | null, state: WizardState): readonly CalcStep[] {
  // Without a calculation there is still one row, which tells why: the inputs still awaited or, if
  // none are, that the calculation could not be run.
  if (!calculation)
    return [
      {
        label: 'Brüt ve net destek',
        valueText: null,
        missingReason: awaitedInputs(DOVIZ_SIHIRBAZI, state) ?? 'Hesap çalıştırılamadı.',
      },
    ];
  const { request, requiredChange } = calculation;
  // The formulas are text for the reader; the amounts come ready from `request` and are not worked
  // out again here. With the example inputs the first row describes 10.000 × 40,5 ÷ 1 = 405.000
  // TL. The row on the limit appears only when requiredChange has text.
  return [
    stepOf('Satışın TL karşılığı', 'Döviz tutarı × işlem kuru ÷ kurun miktar birimi', request.saleTl),
    stepOf(
      'Brüt destek',
      'Satışın TL karşılığı × brüt destek oranı (işlem tarihindeki parametre)',
      request.grossSupport,
    ),
    stepOf('Komisyon', 'Brüt destek × komisyon oranı', request.commission),
    stepOf(
      'Doğrulanmış kesintiler',
      'Yalnız belgeyle doğrulanmış kesintilerin toplamı',
      request.verifiedDeductions,
    ),
    stepOf('Net destek', 'Brüt destek − komisyon − doğrulanmış kesintiler', request.netSupport),
    ...(requiredChange ? [{ label: 'Limit karşılaştırması', valueText: requiredChange }] : []),
  ];
}

/** One line for each legal value behind the result. */
export function basisLine({ code, value, validFrom, validTo, basis, status }: DdParametreSatiri): string {
  // Without validFrom no period is printed, not even when validTo is set. With validFrom alone the
  // text ends in 've sonrası'; with both it gives the two dates with a dash between them.
  const period =
    validFrom &&
    `; yürürlük ${formatDateTR(validFrom)}${validTo ? ` – ${formatDateTR(validTo)}` : ' ve sonrası'}`;
  // The parts are joined with nothing between them, so each brings its own full stop or space. The
  // filter drops an absent basis and the false left by a status other than 'Doğrulanmalı', which
  // would otherwise be printed as words.
  return [
    `${code}: ${value === null ? 'parametre defterinde yok' : usedParameterText({ code, value })}${period ?? ''}`,
    basis && `. ${basis}`,
    status === 'Doğrulanmalı' && ' Bu parametre henüz doğrulanmadı.',
  ]
    .filter(Boolean)
    .join('');
}

/**
 * Violated conditions come before warnings, though both carry the label 'Dikkat', so their order
 * is the only thing that tells them apart. The step on documents is left out when the list is
 * empty; the last two steps are always there.
 */
export const nextActions = (
  { conditionViolations, warnings }: Pick<DdDestek, 'conditionViolations' | 'warnings'>,
  documents: readonly DdBelge[],
): NextAction[] => [
  ...[...conditionViolations, ...warnings].map((detail) => ({ label: 'Dikkat', detail })),
  ...(documents.length
    ? [
        {
          label: 'Belgeleri hazırlayın',
          detail: `Bu işlem türü için kontrol listesi: ${documents.map(({ name }) => name).join('; ')}. Program belge göndermez, imza veya onay üretmez; yalnız hangi belgelerin kayıtlı olduğunu izler.`,
        },
      ]
    : []),
  {
    label: 'Başvuru hazırlığı olarak kaydedin',
    detail:
      'Kaydet düğmesi işlemi Başvuru hazırlığı sekmesine ekler; limit tüketilmez. Gerçekleşme, banka dekontu geldikten sonra İşlem geçmişi sekmesinden kaydedilir.',
  },
  {
    label: 'Bankanızla doğrulayın',
    detail:
      'Destek hakkı ve tutarı bankanın ve TCMB’nin değerlendirmesiyle kesinleşir; bu sonuç ön değerlendirmedir.',
  },
];

/**
 * The values are written as a user would type them, with a point for thousands and a comma for
 * decimals, because they pass through the same converters as typed input. The keys must match
 * those readWizard reads.
 */
const EXAMPLE = {
  islemTuru: 'ihracat',
  islemTarihi: '2026-10-10',
  paraBirimi: 'USD',
  tutar: '10.000,00',
  kur: '40,5',
  kurBirimi: '1',
  kurKaynagi: 'Banka dekontu',
};

/** A worked example, marked as one in every field. */
export const withExample = (state: WizardState): WizardState =>
  Object.entries(EXAMPLE).reduce(
    (last, [key, value]) =>
      setFieldValue(DOVIZ_SIHIRBAZI, last, key, value, {
        source: { kind: 'ornek', label: 'Kitapçık örneği (gerçek veri değildir)' },
      }),
    state,
  );

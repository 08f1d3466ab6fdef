// The journal entries that payroll results suggest.
import type { Figure } from '../money/figure.ts';
import { formatMonth } from '../text/dates.ts';
import { formatInteger } from '../text/display.ts';
import {
  eksikTutar,
  farkTutar,
  type JournalAmount,
  missingOrPositive,
  pozitif,
  toplamTutar,
  tutarOf,
} from '../vergi/yevmiye/amounts.ts';
import {
  alacak,
  ayinSonGunu,
  borc,
  borcAlacak,
  buildJournal,
  type JournalEntryDefinition,
} from '../vergi/yevmiye/build.ts';
import { chosen, type JournalSelections } from '../vergi/yevmiye/choices.ts';
import type { JournalEntryProposal } from '../vergi/yevmiye/proposal.ts';
import { JOURNAL_BASIS } from '../vergi/yevmiye/texts.ts';
import type { LaborClaimsResult, SeveranceResult } from './tazminat/results.ts';
import type { IncentiveResult } from './tesvik/results.ts';
import {
  type BulkResult,
  PAYROLL_FIELD_LABELS,
  type PayrollField,
  type PayrollResult,
  type YearlyResult,
} from './ucret/results.ts';

/**
 * Lets the same entries be built from one payroll, from a sum of several or from amounts that are
 * only marked as lacking.
 */
type AmountOf = (field: PayrollField) => JournalAmount;

const tutarlarOf =
  (results: readonly PayrollResult[]): AmountOf =>
  (field) => {
    const label = PAYROLL_FIELD_LABELS[field];
    const parts = results.map((result) => tutarOf(result[field], label));
    // The first part without a value is returned in place of the sum, so one month or employee
    // whose figure is missing makes the whole field missing instead of too low. A zero is a value
    // and is added.
    return parts.find(({ value }) => !value) ?? toplamTutar(label, ...parts);
  };

const expenseAccount = (selections: JournalSelections) => chosen(selections, 'personelGiderYeri');

/**
 * Holds what the payroll entry and the separate incentive entry share; each caller adds its own
 * key, title, description and date.
 */
const incentiveEntry = (
  amount: JournalAmount,
): Pick<JournalEntryDefinition, 'basis' | 'choices' | 'lines'> => ({
  basis: JOURNAL_BASIS.sgkTesvik,
  choices: ['sgkTesvikKaydi', 'personelGiderYeri'],
  // The premium debt in 361 falls by the amount. The other side is either a reduction of the
  // expense account or, for any choice but "gider", income in 602.
  lines: (selections) =>
    borcAlacak(
      '361',
      chosen(selections, 'sgkTesvikKaydi') === 'gider' ? expenseAccount(selections) : '602',
      amount,
    ),
});

const TAXES = 'Gelir ve damga vergisi';

function bordroMaddeleri(
  of: AmountOf,
  date: string | null,
  periodName: string,
  ...notes: string[]
): JournalEntryDefinition[] {
  // The parameter supplies every figure of the entries, and each sum is made once and used in both
  // accrual and payment, so that the accounts opened by one are closed by the other.
  const [net, discount] = [of('net'), of('treasuryDiscount')];
  const employerShares = toplamTutar(
    'SGK ve işsizlik işveren payları',
    of('sgkEmployer'),
    of('unemploymentEmployer'),
  );
  const taxes = toplamTutar(TAXES, of('payableTax'), of('payableStamp'));
  const premiums = toplamTutar(
    'SGK ve işsizlik primleri',
    of('sgkEmployee'),
    of('unemploymentEmployee'),
    employerShares,
  );
  // The accrual credits 361 with the full premiums and the incentive entry takes the discount off,
  // so only the rest is paid. With premiums of 35 and a discount of 5, the payment debits 30 and
  // 361 ends at zero.
  const payablePremiums = farkTutar('Ödenecek SGK primleri (teşvik sonrası)', premiums, discount);
  // Balances against net pay, taxes and premiums as long as net is gross plus extras less the
  // employee's deductions. Gross 100, extras 10 and employer shares 20 make 130; with 15 of
  // employee premiums and 12 of taxes, net is 83, and 83 + 12 + 35 is 130 again.
  const expense = toplamTutar('Personel gideri', of('grossTotal'), of('exemptExtras'), employerShares);
  const accrual: JournalEntryDefinition = {
    key: 'bordro-tahakkuk',
    title: 'Ücret tahakkuku',
    description: `${periodName} ücret bordrosu tahakkuk ettirildi.`,
    date,
    basis: JOURNAL_BASIS.bordro,
    choices: ['personelGiderYeri'],
    assumptions: [
      'Personel gideri brüt ücret, istisna yan ödemeler ve SGK ile işsizlik sigortası işveren paylarından oluşur.',
      'Vadesinde ödenmeyen veya yapılandırılan vergi ve prim borçları 368 hesabına aktarılır.',
      ...notes,
    ],
    lines: (selections) => [
      borc(expenseAccount(selections), expense, 'Brüt ücret, yan ödemeler ve işveren payları'),
      alacak('335', net, 'Net ücret'),
      alacak('360', taxes, TAXES),
      alacak('361', premiums, 'SGK işçi ve işveren payları'),
    ],
  };
  const incentive: JournalEntryDefinition = {
    ...incentiveEntry(discount),
    key: 'bordro-tesvik',
    title: 'SGK teşviki (Hazine indirimi)',
    description: `${periodName} işveren payından yapılan Hazine indirimi kaydedildi.`,
    date,
    assumptions: ['Teşvik, SGK prim borcunu (361) azaltır; karşılığı gelir veya personel gideri azalışıdır.'],
  };
  // Has no date, since the payroll tells when wages were accrued but not when they were paid.
  const payment: JournalEntryDefinition = {
    key: 'bordro-odeme',
    title: 'Ücret, vergi ve prim ödemeleri',
    description: `${periodName} net ücretler, vergiler ve SGK primleri ödendi.`,
    date: null,
    basis: JOURNAL_BASIS.bordro,
    assumptions: ['Ödemeler farklı günlerde yapılıyorsa her ödeme ayrı madde olarak kaydedilir.'],
    lines: () => [
      borc('335', net, 'Net ücret'),
      borc('360', taxes, TAXES),
      borc('361', payablePremiums, 'SGK primleri'),
      alacak('102', toplamTutar('Ödemeler toplamı', net, taxes, payablePremiums)),
    ],
  };
  // The incentive entry is left out when there is no discount to record; the payment then covers
  // the premiums in full.
  return missingOrPositive(discount) ? [accrual, incentive, payment] : [accrual, payment];
}

export const bordroBrutNetYevmiyesi = (result: PayrollResult): JournalEntryProposal[] =>
  buildJournal(bordroMaddeleri(tutarlarOf([result]), ayinSonGunu(result.period), formatMonth(result.period)));

/**
 * Sums the months field by field and dates the one accrual on the last day of December.
 */
export const bordroYillikYevmiyesi = ({ months, year }: YearlyResult): JournalEntryProposal[] =>
  buildJournal(
    bordroMaddeleri(
      tutarlarOf(months),
      ayinSonGunu(`${year}-12`),
      `${year} yılı (12 ayın toplamı)`,
      'Yıllık toplam özet olarak gösterildi; her ayın bordrosu kendi ayının son günü ayrı kaydedilir.',
    ),
  );

/** A total that leaves somebody out is never suggested. */
export function bordroTopluYevmiyesi({ rows, failedCount, period }: BulkResult): JournalEntryProposal[] {
  // Rows without a result drop out here. If none is left there is nothing to suggest, whatever the
  // number of failures.
  const results = rows.flatMap(({ result }) => result ?? []);
  if (!results.length) return [];
  // Ignores the field's computed figures altogether: with 48 rows calculated and 2 failed, each
  // amount says that 2 rows are lacking, and none shows the sum of the 48.
  const lacking: AmountOf = (field) =>
    eksikTutar(PAYROLL_FIELD_LABELS[field], `${formatInteger(failedCount)} personel satırı hesaplanamadı`);
  return buildJournal(
    bordroMaddeleri(
      failedCount ? lacking : tutarlarOf(results),
      ayinSonGunu(period),
      `${formatMonth(period)} (${formatInteger(results.length)} personel)`,
      'Toplu bordro toplamı tek madde olarak gösterildi; personel bazında izleme için muavin hesaplar kullanılabilir.',
    ),
  );
}

/**
 * The prefix keeps the keys of these entries apart from others when they are added to the journal
 * of labour claims.
 */
function kidemIhbarMaddeleri(
  { severance, notice, exitDate }: SeveranceResult,
  prefix = '',
): JournalEntryDefinition[] {
  // A part that couldn't be computed stays in, so that the entry says that it is missing.
  const withSeverance = !severance.available || severance.eligible;
  // The label is empty because the amount is only tested here and not shown.
  const withNotice = !notice.available || pozitif(tutarOf(notice.gross, ''));
  if (!withSeverance && !withNotice) return [];
  // Gives a list of one or none, so that a part that is left out vanishes from the totals and from
  // the lines alike. Using it in one place but not in the other would unbalance the entry.
  const of = (included: boolean, figure: Figure, label: string) => (included ? [tutarOf(figure, label)] : []);
  const net = toplamTutar(
    'Ödenecek net tazminat',
    ...of(withSeverance, severance.net, 'Kıdem tazminatı (net)'),
    ...of(withNotice, notice.net, 'İhbar tazminatı (net)'),
  );
  const taxes = toplamTutar(
    TAXES,
    ...of(withSeverance, severance.stamp, 'Kıdem tazminatı damga vergisi'),
    ...of(withNotice, notice.incomeTax, 'İhbar tazminatı gelir vergisi'),
    ...of(withNotice, notice.stamp, 'İhbar tazminatı damga vergisi'),
  );
  // Severance is charged to a provision account if one of these two was chosen, and to the expense
  // account under any other choice. Notice pay goes to the expense account either way.
  const severanceAccount = (selections: JournalSelections) =>
    ['472', '372'].find((provision) => provision === chosen(selections, 'kidemYontemi')) ??
    expenseAccount(selections);
  return [
    {
      key: `${prefix}kidem-ihbar`,
      title: 'Kıdem ve ihbar tazminatı tahakkuku',
      description: 'İş sözleşmesi sona eren çalışanın tazminatları tahakkuk ettirildi.',
      date: exitDate,
      basis: JOURNAL_BASIS.kidemIhbar,
      choices: withSeverance ? ['kidemYontemi', 'personelGiderYeri'] : ['personelGiderYeri'],
      assumptions: [
        'Kıdem tazminatı GVK md. 25/7 uyarınca gelir vergisinden istisnadır, damga vergisine tabidir; ihbar tazminatı ücret gibi vergilendirilir.',
        ...(withSeverance ? [] : ['Bir yıllık kıdem süresi dolmadığı için kıdem tazminatı kayda alınmadı.']),
      ],
      lines: (selections) => [
        ...of(withSeverance, severance.gross, 'Kıdem tazminatı (brüt)').map((gross) =>
          borc(severanceAccount(selections), gross, 'Kıdem tazminatı'),
        ),
        ...of(withNotice, notice.gross, 'İhbar tazminatı (brüt)').map((gross) =>
          borc(expenseAccount(selections), gross, 'İhbar tazminatı'),
        ),
        alacak('335', net, 'Net tazminat'),
        alacak('360', taxes, TAXES),
      ],
    },
    {
      key: `${prefix}kidem-ihbar-odeme`,
      title: 'Tazminat ödemesi',
      description: 'Net tazminat çalışana ödendi.',
      date: null,
      basis: JOURNAL_BASIS.kidemIhbar,
      lines: () => borcAlacak('335', '102', net),
    },
  ];
}

export const kidemIhbarYevmiyesi = (result: SeveranceResult): JournalEntryProposal[] =>
  buildJournal(kidemIhbarMaddeleri(result));

export function sgkTesvikYevmiyesi({
  items,
  pointReduction,
  period,
}: IncentiveResult): JournalEntryProposal[] {
  // Takes the first item with a positive amount and compares no amounts, so the text below about
  // the highest support depends on the order in which the items arrive. If there is none, the
  // point reduction is used in its place.
  const best = items.find(({ available, withPoints }) => available && withPoints.value?.gt(0));
  const amount = best
    ? tutarOf(best.withPoints, `${best.name} desteği`)
    : tutarOf(pointReduction, 'Beş puanlık Hazine desteği');
  if (!missingOrPositive(amount)) return [];
  return buildJournal([
    {
      ...incentiveEntry(amount),
      key: 'sgk-tesvik',
      title: 'SGK teşvikinin kaydı',
      description: `${formatMonth(period)} ${best?.name ?? 'beş puanlık Hazine desteği'} nedeniyle işveren payından yapılan indirim kaydedildi.`,
      date: ayinSonGunu(period),
      assumptions: [
        'Teşvik tutarı ön değerlendirmedir; kesin tutar SGK sisteminde tahakkuk eden belgeye göre kaydedilir.',
        'Birden çok teşvikten yalnız biri uygulanabiliyorsa kaydı yararlandığınız teşvikin tutarıyla yapın; burada en yüksek destek gösterildi.',
      ],
    },
  ]);
}

export function iscilikAlacaklariYevmiyesi({
  claimsTotal,
  asOf,
  severance,
  interest,
}: LaborClaimsResult): JournalEntryProposal[] {
  const claims = tutarOf(claimsTotal, 'İşçilik alacakları (brüt)');
  const accrued = interest && tutarOf(interest.total, 'Faiz');
  // The date applies to the claims and the interest; the severance entries keep the exit date of
  // their own result.
  const common = { date: asOf, basis: JOURNAL_BASIS.iscilik };
  const definitions: JournalEntryDefinition[] = [];
  // Each part is added on its own, so interest or severance can still be recorded when there are
  // no claims.
  if (missingOrPositive(claims))
    definitions.push({
      ...common,
      key: 'iscilik-tahakkuk',
      title: 'İşçilik alacaklarının tahakkuku (brüt)',
      description:
        'Fazla çalışma, tatil ve izin ücreti alacakları brüt tutar üzerinden personele borç olarak kaydedildi.',
      choices: ['personelGiderYeri'],
      assumptions: [
        'Bu hesapta gelir vergisi, damga vergisi ve SGK kesintileri hesaplanmadı; ödeme bordrosunda kesintileri 360 ve 361 hesaplarına ayırın, 335 hesabında net tutar kalır.',
      ],
      lines: (selections) => borcAlacak(expenseAccount(selections), '335', claims),
    });
  if (severance) definitions.push(...kidemIhbarMaddeleri(severance, 'iscilik-'));
  if (accrued && missingOrPositive(accrued))
    definitions.push({
      ...common,
      key: 'iscilik-faiz',
      title: 'Alacağa işleyen faiz',
      description: 'İşçilik alacağına işleyen faiz finansman gideri olarak kaydedildi.',
      assumptions: ['Faiz, ödeme veya kesinleşen karar tarihinde kayda alınır.'],
      // The interest is owed to the employee like the claims themselves, hence the same 335 on the
      // credit side, but it is charged to 780 and not to the personnel expense account.
      lines: () => borcAlacak('780', '335', accrued),
    });
  return buildJournal(definitions);
}

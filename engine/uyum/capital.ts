// Whether the capital must be raised, by how much, and what a cash increase saves in tax.
import { lacksBalanceSheet, NO_BALANCE_SHEET } from '#shared/analiz/tablolar/lines/income-alone.ts';
import type { CapitalBlock } from '#shared/contracts/uyum/tests.ts';
import { Decimal, decimalText, toMoney, ZERO } from '#shared/money/decimal.ts';
import { ParameterReader } from '#shared/parametre/reader.ts';
import type { ParameterSet } from '#shared/parametre/versions.ts';
import { outsideCapitalRule } from '#shared/sirket/companies/capital-rules.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { formatPercent, formatTRY } from '#shared/text/display.ts';
import { STATUS_ORDER } from '#shared/uyum/compliance/status.ts';
import { isInFinance } from '#shared/vergi/corporation-kinds.ts';
import { CAPITAL_LOSS_TEST, capitalLossOf, THIN_CAP_TEST, thinCapOf } from './tests/equity-tests.ts';
import {
  type ComplianceTest,
  judgeBy,
  lackingParameters,
  notComputable,
  type TestedPeriod,
  totalsOf,
} from './tests/test.ts';
import { capitalAccountsOf } from './ttk376.ts';

/**
 * Smallest step of money, added where an amount has to pass a threshold and not just meet it.
 */
const KURUS = '0.01';
/**
 * Types without an entry have no minimum to compare with, and buildCapitalBlock leaves the minimum
 * capital test out for them.
 */
const MINIMUM_CAPITAL_CODES: Readonly<Record<string, string>> = {
  AS: 'ASGARI_SERMAYE_AS',
  LTD: 'ASGARI_SERMAYE_LTD',
};

function minimumOf({ companyType }: TestedPeriod, ask: ParameterReader): Decimal | null {
  const code = MINIMUM_CAPITAL_CODES[companyType ?? ''];
  return code ? ask.decimal(code) : null;
}

export const MINIMUM_CAPITAL_CODE = 'ASGARI_SERMAYE';

/** What a company below the minimum has to do, as of a day. */
export function raiseCapitalText(lastDay: string | null, today: string): string {
  const dissolved = 'çıkarmayan şirket infisah etmiş sayılır.';
  // The days are compared as text, which works as long as both are written year first, as in
  // 2025-12-31. The last day itself is still in time, and a missing one leads to the wording
  // without a date.
  if (lastDay && today > lastDay)
    return `Sermayeyi asgari tutara çıkarmanın son günü ${formatDateTR(lastDay)} geçti: ${dissolved} Ticaret Bakanlığı süreyi uzatmış olabilir; uzatma olup olmadığını kontrol edin (TTK geçici md. 15).`;
  const until = lastDay ? `${formatDateTR(lastDay)} tarihine kadar ` : '';
  return `Sermayeyi asgari tutara çıkarın: ${until}${dissolved} Ticaret Bakanlığı süreyi birer yıl olarak en çok iki kez uzatabilir; uzatma olup olmadığını kontrol edin (TTK geçici md. 15).`;
}

const MINIMUM_CAPITAL_TEST: ComplianceTest = {
  code: MINIMUM_CAPITAL_CODE,
  name: 'Asgari sermaye',
  basis: 'TTK md. 332, md. 580 ve geçici md. 15',
  evaluate(period, ask) {
    const minimum = minimumOf(period, ask);
    if (!minimum) return lackingParameters(ask);
    if (lacksBalanceSheet(period.lines)) return notComputable(NO_BALANCE_SHEET);
    const { capital } = capitalAccountsOf(period.lines);
    // False for other company types and null without the parameter; either way the line on
    // registered capital is left out.
    const registered = period.companyType === 'AS' && ask.decimal('ASGARI_SERMAYE_AS_KAYITLI');
    const lastDay = ask.text('ASGARI_SERMAYE_SON_TARIH');
    const until = lastDay ? `${formatDateTR(lastDay)} tarihine kadar ` : '';
    const detailLines = [
      `500 Sermaye ${formatTRY(capital)}; en az ${formatTRY(minimum)}`,
      ...(registered
        ? [
            `Kayıtlı sermaye sistemindeki halka açık olmayan şirkette başlangıç sermayesi ve çıkarılmış sermaye ${until}en az ${formatTRY(registered)} olmalıdır; yoksa şirket sistemden çıkmış sayılır (TTK geçici md. 15).`,
          ]
        : []),
    ];
    // Capital equal to the minimum passes. Whether the company uses the registered capital system
    // isn't known here, so falling short of that system's amount changes only the advice and not
    // the status.
    if (capital.gte(minimum))
      return {
        status: 'UYGUN',
        resultText: 'Sermaye yasal asgari tutarı karşılıyor.',
        detailLines,
        action:
          registered && capital.lt(registered)
            ? 'Şirket kayıtlı sermaye sistemindeyse sermayeyi bu sistemin asgari tutarına çıkarın.'
            : 'İşlem gerekmiyor.',
      };
    return {
      status: 'RISKLI',
      resultText: `Sermaye yasal asgari tutarın ${formatTRY(minimum.minus(capital))} altında.`,
      detailLines,
      // The day on which somebody reads it isn't known yet.
      action: raiseCapitalText(lastDay, ''),
    };
  },
};

/**
 * Each entry answers one threshold on its own, starting from the accounts as they stand, so the
 * amounts overlap and mustn't be added up.
 */
function increasesOf(period: TestedPeriod, ask: ParameterReader) {
  const { level, targetEquity, adjustedEquity } = capitalLossOf(period, ask);
  const half = ask.decimal('TTK376_YARI_ESIK');
  // Read for the tax day of the period, unlike the threshold above, which is asked for without a
  // day.
  const coefficient = ask.decimal('ORTULU_SERMAYE_KATI', period.taxDay);
  // What was repaid within the year weighs on no later one.
  const debt = thinCapOf(period, ask)?.amounts.lastDay;
  // With a target equity of 500, an adjusted equity of 100 and a threshold of 0.5, the first
  // amount is 400 / 0.5 + 0.01 = 800.01. On a base of 1,000, an increase of 800 would leave equity
  // at 900 of 1,800, a loss of exactly half. In the second, a debt of 900 at a coefficient of 3
  // needs an equity of 300, so a company with 100 lacks 200.
  const increases = [
    {
      baslik: 'Sermaye kaybını ilk eşiğin altına indirmek',
      // New capital raises the base as well as the equity, and a loss at the threshold still counts.
      tutar:
        level && targetEquity && half?.greaterThan(0)
          ? targetEquity.minus(adjustedEquity).div(half).plus(KURUS)
          : null,
      aciklama:
        'Nakit artırım özkaynakla birlikte kaybın ölçüldüğü tabanı da büyütür; tutar ikisini de gözetir.',
    },
    {
      baslik: 'İlişkili borcu örtülü sermaye sınırına çekmek',
      tutar:
        debt?.greaterThan(0) && coefficient?.greaterThan(0)
          ? debt.div(coefficient).minus(totalsOf(period.sheet).equity)
          : null,
      aciklama: 'Sınır dönem başı özkaynağa bağlıdır: artırım, borç aynı kalırsa izleyen dönemi düzeltir.',
    },
    {
      baslik: 'Asgari sermayeye ulaşmak',
      tutar: minimumOf(period, ask)?.minus(capitalAccountsOf(period.lines).capital),
      aciklama: 'Şirket türünün yasal asgari sermayesi ile 500 hesabı arasındaki fark.',
    },
  ];
  // Null, zero and negative amounts drop out: there is no need, or no way to tell. Rounding goes
  // up, 333.333 to 333.34, because rounding down could leave the increase short of its threshold.
  return increases.flatMap(({ tutar, ...texts }) =>
    tutar?.greaterThan(0) ? { ...texts, tutar: tutar.toDecimalPlaces(2, Decimal.ROUND_UP) } : [],
  );
}

/** KVK md. 10/1-ı, for one full year. */
function taxSavingOf(
  increase: Decimal,
  ask: ParameterReader,
  { taxDay, naceCode }: Pick<TestedPeriod, 'taxDay' | 'naceCode'>,
): CapitalBlock['vergiAvantaji'] {
  // Settled before a rate is read: the amount is null rather than zero, and the text gives the
  // reason.
  if (isInFinance(naceCode))
    return {
      tutar: null,
      aciklama:
        'Şirketin faaliyet kodu finans sektöründedir; finans, bankacılık ve sigortacılık kurumları nakdi sermaye indiriminden yararlanamaz (KVK md. 10/1-ı).',
    };
  const interest = ask.decimal('TCMB_TICARI_KREDI_FAIZ', taxDay);
  const share = ask.decimal('NAKDI_SERMAYE_INDIRIM_ORANI', taxDay);
  const fromAbroad = ask.decimal('NAKDI_SERMAYE_INDIRIM_ORANI_YD', taxDay);
  const taxRate = ask.decimal('KV_ORANI', taxDay);
  // The rate for money from abroad isn't required, as it only adds a sentence and takes no part in
  // the product.
  if (!interest || !share || !taxRate)
    return {
      tutar: null,
      aciklama:
        'Ticari kredi faiz oranı, indirim oranı veya kurumlar vergisi oranı bu dönem için tanımlı olmadığından hesaplanamadı.',
    };
  const abroad = fromAbroad
    ? ` Yurt dışından getirilen nakitte indirim oranı ${formatPercent(fromAbroad)}.`
    : '';
  // With rates of 40, 50 and 25 per cent, an increase of 1,000,000 saves 1,000,000 × 0.40 × 0.50 ×
  // 0.25 = 50,000. Rounding to money comes last, after all the factors.
  return {
    tutar: decimalText(toMoney(increase.times(interest).times(share).times(taxRate))),
    aciklama: `Tam bir yıl için: ${formatTRY(increase)} × faiz ${formatPercent(interest, 2)} × indirim ${formatPercent(share)} × vergi ${formatPercent(taxRate)}.${abroad} Ortağın veya ilişkili kişinin borçlanarak karşıladığı ya da özkaynak kalemlerinden eklenen sermaye sayılmaz; matrah yetmezse indirim sonraki döneme devreder.`,
  };
}

/**
 * Runs the tests, then works out the increase separately from the same period. The tests give the
 * status, the reasons and the advice; the scenarios give the amount, on which the summary and the
 * tax saving rest.
 */
export function buildCapitalBlock(
  period: TestedPeriod,
  parameters: ParameterSet | null | undefined,
  asOf: string,
): CapitalBlock {
  const ask = new ParameterReader(parameters, asOf);
  const hasMinimum = (period.companyType ?? '') in MINIMUM_CAPITAL_CODES;
  // The order counts: the loss of capital comes first, where its result can be taken by position.
  // Each test gets a reader of its own, apart from the one used for the amounts below.
  const testler = [CAPITAL_LOSS_TEST, THIN_CAP_TEST, ...(hasMinimum ? [MINIMUM_CAPITAL_TEST] : [])].map(
    ({ evaluate, ...test }) => ({
      ...test,
      ...judgeBy({ evaluate }, period, () => new ParameterReader(parameters, asOf)),
    }),
  );
  const open = testler.filter(({ status }) => status === 'RISKLI' || status === 'DIKKAT');
  // The status that STATUS_ORDER ranks first stands for the whole block. At least two tests are in
  // the list, so the default serves the type alone.
  const [durum = 'HESAPLANAMADI'] = testler
    .map(({ status }) => status)
    .sort((a, b) => STATUS_ORDER[a] - STATUS_ORDER[b]);
  const isGraded = !outsideCapitalRule('TTK376', period.companyType);
  // Missing balances would read as a capital of zero and call for the whole minimum, so no
  // increase is worked out and no accounts are listed.
  const isUnknown = Boolean(period.withoutBalances) || lacksBalanceSheet(period.lines);
  const increases = isGraded && !isUnknown ? increasesOf(period, ask) : [];
  // The largest amount and not the sum: of 800.01 and 200, the first covers both, since the same
  // money counts towards each threshold. ZERO gives max a value when no scenario is left.
  const increase = Decimal.max(ZERO, ...increases.map(({ tutar }) => tutar));
  const artirimGerekli = increases.length > 0;
  const { capital, unpaidCapital, legalReserves } = capitalAccountsOf(period.lines);
  const { lossRatio } = capitalLossOf(period, ask);
  const { equity, assets } = totalsOf(period.sheet);
  const amounts = {
    Sermaye: capital,
    'Ödenmemiş sermaye': unpaidCapital,
    'Yasal yedekler': legalReserves,
    Özkaynak: equity,
  };
  // A negative loss ratio is shown as 0, while an unknown one stays null; equity is set against
  // assets only if these are positive.
  return {
    durum,
    artirimGerekli,
    testler,
    ...summaryOf(increase, durum === 'HESAPLANAMADI'),
    gerekceler: open.map(({ resultText }) => resultText),
    kalemler: isUnknown
      ? []
      : Object.entries(amounts).map(([etiket, tutar]) => ({ etiket, tutar: decimalText(tutar) })),
    gostergeler: [
      ...(isGraded
        ? [{ etiket: 'Sermaye kaybı oranı', deger: formatPercent(lossRatio && Decimal.max(lossRatio, 0)) }]
        : []),
      { etiket: 'Özkaynak / aktif', deger: formatPercent(assets.greaterThan(0) ? equity.div(assets) : null) },
    ],
    senaryolar: increases.map((scenario) => ({ ...scenario, tutar: decimalText(scenario.tutar) })),
    vergiAvantaji: artirimGerekli ? taxSavingOf(increase, ask, period) : null,
    oneriler: open.map(({ action }) => action),
    uyarilar: [
      ...testler
        .filter(({ status }) => status === 'HESAPLANAMADI')
        .map(({ name, resultText }) => `${name}: ${resultText}`),
      ...(unpaidCapital.greaterThan(0)
        ? [`Artırımdan önce ödenmemiş sermayenin (${formatTRY(unpaidCapital)}) ödenmesi gerekebilir.`]
        : []),
    ],
    kaynakca: [...testler.map(({ basis }) => basis), ...(artirimGerekli ? ['KVK md. 10/1-ı'] : [])],
  };
}

function summaryOf(increase: Decimal, incomplete: boolean) {
  // A needed increase comes before incompleteness: even if a test couldn't be calculated, the
  // amount found is stated, and its text speaks only of the thresholds that could be.
  if (!increase.isZero())
    return {
      ozetBaslik: 'Sermaye artırımı gerekiyor',
      ozetMetin: `${formatTRY(increase)} nakit artırım, hesaplanabilen bütün eşikleri birlikte karşılar.`,
    };
  return incomplete
    ? {
        ozetBaslik: 'Sermaye yeterliliği tam değerlendirilemedi',
        ozetMetin: 'Hesaplanabilen testler artırım gerektirmiyor; en az bir test hesaplanamadı.',
      }
    : {
        ozetBaslik: 'Sermaye artırımı gerekmiyor',
        ozetMetin: 'Dönem sonu tutarlarıyla hiçbir eşik artırım gerektirmiyor.',
      };
}

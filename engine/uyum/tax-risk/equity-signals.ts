// Signals of the capital structure and of the period's result.
import { hasLongTermWork } from '#shared/analiz/long-term-work.ts';
import { spendsBeforeIncome } from '#shared/analiz/tablolar/income/build.ts';
import { finansmanGideri } from '#shared/analiz/tablolar/income/finance-expense.ts';
import { incomeAccountsOpen } from '#shared/analiz/tablolar/lines/group-sum.ts';
import { lacksBalanceSheet, NO_BALANCE_SHEET } from '#shared/analiz/tablolar/lines/income-alone.ts';
import { Decimal, toMoney, ZERO } from '#shared/money/decimal.ts';
import { estimated, figure, missing } from '#shared/money/figure.ts';
import { outsideCapitalRule } from '#shared/sirket/companies/capital-rules.ts';
import { formatPercent, formatRatio, formatTRY } from '#shared/text/display.ts';
import { TAX_RISK_DEFS } from '#shared/uyum/tax-risk/definitions.ts';
import { withCostsBeforeClosing } from '#shared/vergi/closed-costs.ts';
import { fgkKapsamNotu } from '#shared/vergi/uyum/finansman.ts';
import { fgkKurFarki } from '#shared/vergi/uyum/fx-loss.ts';
import { totalsOf } from '../tests/test.ts';
import { capitalAccountsOf, TTK376_LEVEL_TEXTS, ttk376Degerlendir } from '../ttk376.ts';
import {
  insufficient,
  itemOf,
  levelByRatio,
  outsideRule,
  ratioFigure,
  type TaxRiskContext,
  type TaxRiskItem,
} from './item.ts';

/**
 * Keyed by the equityBasis of the thin capitalisation result, so the text states which equity the
 * debt was measured against.
 */
const EQUITY_NAMES = {
  donem_basi: 'dönem başı özkaynak',
  beyanname: 'beyannamedeki öz sermaye',
  donem_sonu_tahmini: 'dönem sonu özkaynak (tahmini)',
} as const;

/**
 * Turns the outcome of the compliance test into a risk item. Debt, limit and excess are taken from
 * there and not computed again, so both views show the same amounts.
 */
export function thinCapitalisation(context: TaxRiskContext): TaxRiskItem {
  const { thinCap, params } = context;
  const definition = TAX_RISK_DEFS.ORTULU_SERMAYE;
  const outside = outsideCapitalRule('ORTULU_SERMAYE', context.companyType);
  if (outside) return outsideRule(definition, outside);
  const coefficient = params.ortuluSermayeKati;
  // The coefficient is needed for the threshold text and thinCap for everything else. Only null
  // stops here; a coefficient of zero is an object and passes.
  if (!coefficient || !thinCap)
    return insufficient(definition, 'ORTULU_SERMAYE_KATI parametresi tanımlı değil.');
  const { amounts, resultText, action, relatedDebt, markedDebt, equityBasis } = thinCap;
  // Has to return before the amounts are read below. The test's own action replaces the general
  // advice that insufficient() writes.
  if (thinCap.outcome === 'HESAPLANAMADI')
    return { ...insufficient(definition, resultText, relatedDebt.sources), recommendation: action };
  const { debt, limit, excess, equity } = amounts;
  const debtName = markedDebt.value?.gt(0) ? 'Ortaklara ve ilişkili kişilere borç' : 'Ortaklara borç';
  // Debt over equity is undefined for zero or negative equity; null then leads to a missing
  // figure, while the level can still be judged from the excess and the limit.
  const multiple = equity.greaterThan(0) ? debt.div(equity) : null;
  // Any excess over the limit is YUKSEK. Below it the level follows how much of the limit is used:
  // debt of 240 against a limit of 300 gives 0.8. The figure shows another ratio, debt over
  // equity, so with equity of 100 it reads 2.4. A limit of zero counts as ratio zero to avoid the
  // division. The figure takes over the status of the equity, so an estimate isn't shown as exact.
  return itemOf(definition, {
    riskLevel: excess.isZero() ? levelByRatio(limit.isZero() ? ZERO : debt.div(limit), definition) : 'YUKSEK',
    valueText: `${debtName} ${formatTRY(debt)}, ${EQUITY_NAMES[equityBasis]} ${formatTRY(equity)}`,
    thresholdText: `Sınır: özkaynağın ${formatRatio(coefficient)} katı. ${definition.thresholds.note}`,
    message: resultText,
    recommendation: action,
    figure: multiple
      ? { ...ratioFigure(multiple, relatedDebt.sources), status: thinCap.equity.status }
      : missing('Özkaynak pozitif olmadığı için oran tanımsız.', relatedDebt.sources),
  });
}

/** Closed accounts don't tell what was spent. */
const CLOSED_EXPENSE = 'kapanış kayıtlarından önceki mizandaki tutar';

export function financingExpense({ lines, statement, params, naceCode }: TaxRiskContext): TaxRiskItem {
  const definition = TAX_RISK_DEFS.FINANSMAN_GIDER_KISITI;
  // Thresholds that the definition leaves out fall back to 1. With both at 1, a ratio above 1 goes
  // straight to YUKSEK and ORTA is never given.
  const { ortaMin = 1, yuksekMin = 1, note } = definition.thresholds;
  const { liabilities, equity } = totalsOf(statement);
  if (lacksBalanceSheet(lines)) return insufficient(definition, NO_BALANCE_SHEET);
  // Stops only when neither side is positive. Zero liabilities with positive equity may go on and
  // give a ratio of 0, which is low.
  if (!Decimal.max(liabilities, equity).greaterThan(0))
    return outsideRule(definition, 'Yabancı kaynak bulunmadığı için kısıtlama uygulanmaz.');
  // Expenses are read from these adjusted lines, while the balance sheet totals still come from
  // the statement.
  const spent = withCostsBeforeClosing(lines);
  const finance = finansmanGideri(spent);
  const { loss } = fgkKurFarki(spent);
  // An exchange loss alone also counts as an expense, even when the financing accounts show zero.
  const hasExpense = finance.value.greaterThan(0) || !loss.isZero();
  // A zero is believed only if income accounts are still open or the company spends before it has
  // income. Otherwise the accounts may simply be closed, and the item goes on with CLOSED_EXPENSE
  // in place of an amount.
  if (!hasExpense && (incomeAccountsOpen(spent) || spendsBeforeIncome(lines)))
    return outsideRule(definition, 'Finansman gideri bulunmadığı için kısıtlanacak tutar yok.');
  const [debts, own, expenses] = [liabilities, equity, finance.value].map(formatTRY);
  // Stays null without the parameter, so the texts below can say that the rate isn't defined.
  const rate = params.fgkOrani && formatPercent(params.fgkOrani);
  const rateText = `kısıt oranı ${rate ?? 'parametre tanımlı değil'}`;
  // Here liabilities are surely positive, because one of the two sides had to be and equity isn't.
  // Any such debt exceeds the equity, so the level is high without a ratio.
  if (!equity.greaterThan(0))
    return itemOf(definition, {
      riskLevel: 'YUKSEK',
      valueText: `Yabancı kaynak ${debts}, özkaynak ${own}`,
      thresholdText: `${note}; ${rateText}`,
      message: `Özkaynak ${own} (pozitif değil) iken yabancı kaynak ${debts}: işletme finansman gider kısıtlaması kapsamındadır.${fgkKapsamNotu(naceCode)}`,
      recommendation: `Finansman giderlerinin (${hasExpense ? `mizanda görünen: ${expenses}` : CLOSED_EXPENSE}) kısıta tabi kısmını beyan öncesi hesaplayın; tam hesap uyum modülündedir.`,
      figure: missing('Özkaynak pozitif olmadığı için oran tanımsız; işletme kapsamda.', finance.sources),
    });

  const ratio = liabilities.div(equity);
  // Shared by the results inside and outside the scope, which differ only in level, message and
  // recommendation.
  const measured = {
    valueText: `Yabancı kaynak / özkaynak = ${formatRatio(ratio)}`,
    thresholdText: `Kapsam: oran > ${formatRatio(ortaMin)} (KVK 11/1-i); ${rateText}`,
    figure: ratioFigure(ratio),
  };
  // The limit itself is still outside: with ortaMin at 1, liabilities of 100 and equity of 100
  // give a ratio of 1, a low level and a buffer of 0.
  if (!ratio.greaterThan(ortaMin))
    return itemOf(definition, {
      ...measured,
      riskLevel: 'DUSUK',
      message: `Yabancı kaynaklar ${debts} ≤ özkaynak ${own} (oran ${formatRatio(ratio)}): kısıt kapsamı dışında.`,
      recommendation: `Kapsama girmemek için yabancı kaynağın ${own} özkaynak seviyesini aşmaması gerekir; mevcut tampon ${formatTRY(equity.minus(liabilities))}.`,
    });
  // Liabilities of 250 and equity of 100 give a ratio of 2.5 and an excess of 150, the part to
  // which the restriction applies.
  const excess = formatTRY(liabilities.minus(equity));
  // The exchange loss is only mentioned, never added to the financing expense, because its part
  // tied to debts can't be told from the balance.
  const fxPart = loss.isZero()
    ? ''
    : ` ve 656 kambiyo zararlarının borçlara bağlı kısmı (656 bakiyesi ${formatTRY(loss)}; ayrıştırılamadığı için finansman gideri tutarı alt sınırdır)`;
  const seen = hasExpense ? `mizandaki finansman gideri ${expenses}${fxPart}` : CLOSED_EXPENSE;
  // Unlike the entry into scope, which needs a ratio strictly above ortaMin, YUKSEK begins at
  // yuksekMin itself.
  return itemOf(definition, {
    ...measured,
    riskLevel: ratio.gte(yuksekMin) ? 'YUKSEK' : 'ORTA',
    message: `Yabancı kaynaklar ${debts}, özkaynağı (${own}) ${formatRatio(ratio)} kat ile aşıyor: işletme finansman gider kısıtlaması kapsamında. Aşan kısım ${excess}.${fgkKapsamNotu(naceCode)}`,
    recommendation: `Aşan kısma (${excess}) isabet eden finansman giderinin ${rate ?? 'kanuni oranının (FGK_KKEG_ORANI parametresi tanımlı değil)'} kadarının KKEG'e alınması gerekir; ${seen} üzerinden mali müşavirinizle hesaplayın.`,
  });
}

/** Nobody is sent for a trial balance that is there. */
function earlierYear(result: Decimal | null): string {
  // Only null asks for the earlier trial balance. A result of zero is an object, passes, and is
  // worded as a profit because it isn't below zero.
  if (!result) return 'önceki dönem mizanını yükleyerek süreklilik analizini açın';
  // The sign is dropped since the words for loss or profit carry it.
  const amount = formatTRY(result.abs());
  return result.lessThan(0)
    ? `önceki dönem de ${amount} zararla kapandı`
    : `önceki dönem ${amount} kârla kapandı`;
}

export function declaredLoss({
  lines,
  netResult,
  netResultSource,
  noResultReason,
  earlierResult,
  closesYear,
}: TaxRiskContext): TaxRiskItem {
  const definition = TAX_RISK_DEFS.ZARAR_BEYANI;
  // A null result means that the books don't tell it yet, which awaitsBooks marks; a result of
  // zero passes.
  if (!netResult) return { ...insufficient(definition, noResultReason), awaitsBooks: true };
  // The amount loses its sign for the sentences, while result keeps it for the value text and the
  // figure. Zero isn't a loss.
  const [result, amount, lost] = [toMoney(netResult), formatTRY(netResult.abs()), netResult.lessThan(0)];
  // Common to every outcome below. A result derived from open accounts is marked as an estimate,
  // any other as a plain figure.
  const reading = {
    valueText: `Dönem net sonucu ${formatTRY(result)}`,
    thresholdText: 'Zarar (< ₺0) tek yılda dikkat; üst üste zararda risk yükselir',
    figure:
      netResultSource === 'ACIK_HESAPLAR'
        ? estimated(result, [], 'Dönem sonucu açık hesaplardan türetildi.', 'para')
        : figure(result, [], { unit: 'para' }),
  };
  // Only a year's loss is declared and carried on (KVK md. 9): a month before the season, or before the first customer, proves none.
  if (lost && !closesYear)
    return itemOf(definition, {
      ...reading,
      riskLevel: 'DUSUK',
      message: `Yılın bu döneme kadarki sonucu ${amount} zarar. Yıl kapanmadığı için beyan edilmiş bir yıl zararı yok.`,
      recommendation: 'Yıl zararla kapanırsa nedenlerini belgeleyin (maliyet artışı, kur, faiz).',
    });
  // Reached by a loss only when the year closes. Both conditions are needed: costs without income
  // alone could be a real loss, and long-term work beside other sales doesn't explain one.
  if (lost && spendsBeforeIncome(lines) && hasLongTermWork(lines))
    return itemOf(definition, {
      ...reading,
      riskLevel: 'DUSUK',
      message: `Başka satış yok: ${amount} gider süren yıllara yaygın işindir, zarar değildir (GVK md. 43).`,
      recommendation: 'Genel giderleri işlere paylarına göre dağıtın.',
    });
  // A single year's loss gives ORTA at most. The earlier year changes only the recommendation, not
  // the level.
  return itemOf(definition, {
    ...reading,
    riskLevel: lost ? 'ORTA' : 'DUSUK',
    message: lost
      ? `Dönem ${amount} zararla kapanmış görünüyor; üst üste yıllarda zarar beyanı VDK risk analizinin bilinen seçim kriterlerindendir.`
      : `Dönem ${amount} kârla kapanmış; zarar beyanı kaynaklı seçim riski bulunmuyor.`,
    recommendation: lost
      ? `Zararın (${amount}) operasyonel nedenlerini belgeleyin (maliyet artışı, kur, faiz); ${earlierYear(earlierResult)}.`
      : `Kârlılığın (${amount}) sektör düzeyiyle kıyası sektör verisi bağlandığında yapılacak.`,
  });
}

/**
 * Indexed by the level from ttk376Degerlendir. The last two levels share YUKSEK and are told apart
 * by their texts.
 */
const LEVEL_OF_LOSS = ['DUSUK', 'ORTA', 'YUKSEK', 'YUKSEK'] as const;

export function capitalLoss({ lines, statement, params, companyType }: TaxRiskContext): TaxRiskItem {
  const definition = TAX_RISK_DEFS.SERMAYE_KAYBI;
  const outside = outsideCapitalRule('TTK376', companyType);
  if (outside) return outsideRule(definition, outside);
  if (lacksBalanceSheet(lines)) return insufficient(definition, NO_BALANCE_SHEET);
  // Gets the capital accounts from the lines but equity from the statement, together with the two
  // legal fractions from the parameters.
  const { reason, level, lossRatio, base, adjustedEquity } = ttk376Degerlendir({
    ...capitalAccountsOf(lines),
    equity: totalsOf(statement).equity,
    half: params.ttkYari,
    twoThirds: params.ttkUcteIki,
  });
  // A reason means that no judgement was made, so level and amounts must not be used after it.
  if (reason) return insufficient(definition, reason);
  // A missing or negative ratio is shown as no loss: -0.4 becomes 0. The level isn't affected, as
  // it was already judged.
  const loss = Decimal.max(lossRatio ?? ZERO, ZERO);
  return itemOf(definition, {
    riskLevel: LEVEL_OF_LOSS[level],
    valueText: `Kayıp oranı ${formatPercent(loss)}`,
    message: `Sermaye ve yasal yedekler ${formatTRY(base)}, düzeltilmiş özkaynak ${formatTRY(adjustedEquity)}. ${TTK376_LEVEL_TEXTS[level].result}`,
    recommendation: TTK376_LEVEL_TEXTS[level].action,
    figure: ratioFigure(loss),
  });
}

export function profitability({
  netResult,
  noResultReason,
  naceCode,
  statement: { totalAssets },
}: TaxRiskContext): TaxRiskItem {
  const definition = TAX_RISK_DEFS.KARLILIK_GOSTERGESI;
  if (!netResult) return { ...insufficient(definition, noResultReason), awaitsBooks: true };
  // A loss is fine as numerator, but the assets must be positive to divide by.
  if (!totalAssets.greaterThan(0))
    return insufficient(
      definition,
      'Aktif toplamı pozitif olmadığı için gösterge üretilemedi (1 payda uygun değil).',
    );
  // The sign is kept: a loss of 20 on assets of 400 gives -5%.
  const roa = netResult.div(totalAssets);
  const percent = formatPercent(roa);
  // BILGI gives no risk level but still counts as CALCULATED in itemOf, since only VERI_YOK marks
  // insufficient data. A missing NACE code merely adds a request to the recommendation.
  return itemOf(definition, {
    riskLevel: 'BILGI',
    valueText: `Aktif kârlılığı (ROA) ${percent}`,
    thresholdText: 'Sektör medyanı bağlanana kadar yalnızca bilgi',
    message: `Dönem net sonucu ${formatTRY(netResult)}, aktif ${formatTRY(totalAssets)}: ROA ${percent}. VDK-RAS'ın ana kriteri kârlılığın SEKTÖRDEN sapmasıdır; sektör verisi henüz bağlı olmadığından kıyas yapılmadı ve risk seviyesi verilmedi.`,
    recommendation: `Sektör karşılaştırması açıldığında ROA (${percent}) NACE koduna göre otomatik seviyelendirilecek${naceCode ? '' : '; şirket kartına NACE kodu ekleyin'}.`,
    figure: ratioFigure(roa),
  });
}

import { hasLongTermWork } from '#shared/analiz/long-term-work.ts';
import { buildBalanceSheet } from '#shared/analiz/tablolar/balance/build.ts';
import { netResultFromBalance } from '#shared/analiz/tablolar/balance/net-result.ts';
import { buildIncomeStatement } from '#shared/analiz/tablolar/income/build.ts';
import { creditSum, debitSum, groupFigure, isPositive } from '#shared/analiz/tablolar/lines/group-sum.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { creditNetOf, hasTurnovers, isUnder, linesUnder, sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import { Decimal, ZERO } from '#shared/money/decimal.ts';
import { figure } from '#shared/money/figure.ts';
import { type CompanyType, corporateTaxExemption } from '#shared/sirket/companies/company-types.ts';
import { formatTRY } from '#shared/text/display.ts';
import { exemptDividends } from '#shared/vergi/dividends.ts';
import { notDeductibleOf } from '#shared/vergi/kkeg.ts';
import { isWithheldOfWorks } from '#shared/vergi/withheld-tax.ts';
import { CLOSING_CHECKLIST_ACCOUNTS } from '../accounts.ts';
import { itemOf, unknownAmount } from '../item.ts';
import type { ChecklistInput, ChecklistItem } from '../records.ts';

const accounts = CLOSING_CHECKLIST_ACCOUNTS.value;
const item = itemOf('GECICI_VERGI');

/** Before tax, by the accounts that are still open, or else by the result that they were closed into. */
function profitOf(lines: readonly ParsedMizanLine[], openingLines: ChecklistInput['openingLines']) {
  const income = buildIncomeStatement(lines);
  const isClosed = linesUnder(lines, ['6', '7']).every(
    (line) => isUnder(line.accountCode, accounts.result) || creditNetOf(line).isZero(),
  );
  if (!isClosed) return { profit: income.periodicInventory ? ZERO : income.profitBeforeTax, isClosed };
  const printed = { income, openingLines: openingLines ?? [] };
  return { profit: netResultFromBalance(buildBalanceSheet(lines), lines, printed).value ?? ZERO, isClosed };
}

/** A list that leaves out closed accounts may have left out that of the tax, too. */
const mayHaveBorneTax = (lines: readonly ParsedMizanLine[]): boolean =>
  !linesUnder(lines, ['6']).length ||
  linesUnder(lines, accounts.taxOfResult).some(
    ({ debitTotal = ZERO, creditTotal = ZERO }) => !hasTurnovers(lines) || debitTotal.plus(creditTotal).gt(0),
  );

/** What each income account has earned, also where it was closed since. */
const beforeClosing = (lines: readonly ParsedMizanLine[]): ParsedMizanLine[] =>
  lines.map((line) => ({ ...line, debitBalance: ZERO, creditBalance: line.creditTotal ?? ZERO }));

/** Only what neither past losses nor exemptions cover, and what the company itself is taxed for. */
function taxableProfit({ lines, openingLines, reliefs = ZERO, companyType }: ChecklistInput) {
  const { profit, isClosed } = profitOf(lines, openingLines);
  const isTaxed =
    profit.gt(0) &&
    !corporateTaxExemption(companyType as CompanyType) &&
    profit
      .plus(notDeductibleOf(lines))
      .minus(exemptDividends(isClosed ? beforeClosing(lines) : lines))
      .minus(reliefs)
      .gt(debitSum(lines, accounts.pastLosses).value);
  return isTaxed ? { profit, isClosed, isUntaxed: !isClosed || !mayHaveBorneTax(lines) } : null;
}

export function provisionalTaxItem(input: ChecklistInput, interim: boolean): ChecklistItem {
  const { lines, openingLines, reliefs } = input;
  const isOpenWorks = hasLongTermWork(lines);
  const prepaid = debitSum(
    lines.filter(({ accountName }) => !(isOpenWorks && isWithheldOfWorks(accountName))),
    accounts.prepaidTax,
  );
  const provision = creditSum(lines, accounts.taxProvision);
  const offset = debitSum(lines, accounts.prepaidTaxOffset);
  /** Until its corporate tax is due, 371 holds what was offset at the end of the year before: then that is credited. */
  const isOfYearBefore =
    interim &&
    openingLines &&
    offset.value
      .plus(sumOf(linesUnder(lines, accounts.prepaidTaxOffset), ({ creditTotal = ZERO }) => creditTotal))
      .lte(debitSum(openingLines, accounts.prepaidTaxOffset).value);
  const evidence = groupFigure(prepaid, provision);
  const taxable = interim || isPositive(provision) ? null : taxableProfit(input);
  if (taxable?.isUntaxed && (isPositive(offset) || isPositive(prepaid))) {
    const [account, paid] = isPositive(offset) ? ['371', offset] : ['193', prepaid];
    return item('yapilmamis', {
      message: `${taxable.isClosed ? 'Kapanan hesapların sonucuna' : 'Gelir ve gider hesaplarına'} göre ${formatTRY(taxable.profit)} dönem kârı varken dönem kârı vergi karşılığı (370) ayrılmamış; ${account} hesabındaki ${formatTRY(paid.value)} peşin ödenen vergi karşılık olmadan mahsup edilemez.`,
      recommendation:
        'Kurumlar vergisini hesaplayıp karşılığını 691 / 370 ile kaydedin, ardından 371’deki peşin ödenen vergilerle mahsup edin.',
      evidence: groupFigure(paid),
      impact: {
        label: 'Ayrılmayan vergi karşılığı (net kârı yüksek gösterir)',
        figure: unknownAmount(
          'Vergi karşılığı, indirim ve istisnalar düşüldükten sonra kalan matrahtan hesaplanır.',
          paid.sources,
          'kurumlar vergisi matrahı',
        ),
      },
    });
  }
  if (isPositive(offset) && !isOfYearBefore)
    return item('yapilmis', {
      message: `371 Dönem Kârının Peşin Ödenen Vergi ve Diğer Yükümlülükleri ${formatTRY(offset.value)}; peşin ödenen geçici vergiler vergi karşılığıyla mahsup edilmiş görünüyor.`,
      recommendation: 'Mahsup tutarını geçici vergi beyannameleri ve tahakkuk fişleriyle karşılaştırın.',
      evidence,
      impact: { label: 'Mahsup edilen peşin vergi (371)', figure: groupFigure(offset) },
    });
  if (!isPositive(prepaid))
    return item('uygulanmaz', {
      message: isPositive(debitSum(lines, accounts.prepaidTax))
        ? '193’te yalnız süren yıllara yaygın işlerden kesilen vergi var; iş bitince mahsup edilir.'
        : 'Mizanda peşin ödenen vergi (193) bakiyesi yok; mahsup edilecek geçici vergi görünmüyor.',
      recommendation: 'Geçici vergi ödendiyse 193 hesabında izlendiğini kontrol edin.',
      evidence,
    });

  const paid = formatTRY(prepaid.value);
  const covered = reliefs?.gt(0)
    ? 'istisna ve indirimler kazancı karşılıyor olabilir'
    : 'zarar dönemi olabilir';
  const whyNoProvision = taxable ? 'karşılık 193 ile doğrudan kapatılmış olabilir' : covered;
  if (interim)
    return item('belirlenemedi', {
      message: `193 Peşin Ödenen Vergiler ve Fonlar ${paid}; ara dönemde geçici vergiler 193’te birikir, 370 ile mahsup yıl sonunda yapılır.`,
      recommendation:
        'Yıl sonunda 193’teki geçici vergileri 371’e aktarıp 370 ile mahsup edin; mahsup edilemeyen kısım iade veya diğer vergi borçlarına mahsup için izlenir.',
      evidence,
    });
  if (!isPositive(provision))
    return item('belirlenemedi', {
      message: `193 Peşin Ödenen Vergiler ${paid} iken dönem kârı vergi karşılığı (370) yok; ${whyNoProvision} veya vergi karşılığı ayrılmamış olabilir.`,
      recommendation:
        'Kurumlar vergisi karşılığını hesaplayıp 370’e kaydedin; zarar varsa 193’teki geçici vergileri iade veya mahsup için izleyin.',
      evidence,
    });

  const amount = Decimal.min(prepaid.value, provision.value);
  return item('yapilmamis', {
    message: `Yıl sonunda 193’te ${paid} peşin ödenen vergi ve 370’te ${formatTRY(provision.value)} vergi karşılığı varken 371 kullanılmamış; mahsup yapılmamış görünüyor. Aktif ve pasif ${formatTRY(amount)} kadar şişkin görünür.`,
    recommendation: '193’teki geçici vergileri 371’e aktararak 370 ile mahsup edin.',
    evidence,
    impact: {
      label: 'Mahsup edilmesi gereken tutar (bilanço büyüklüğünü şişirir)',
      figure: figure(amount, evidence.sources, {
        unit: 'para',
        note: 'Mahsup edilmesi gereken tutar = en küçük (193, 370).',
      }),
    },
  });
}

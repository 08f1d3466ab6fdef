/*
 * Works out from a trial balance whether the corporate tax provision (370) was made and the
 * prepaid tax on 193 was set off against it through 371, and words the answer as one checklist
 * item. The sums of these accounts are taken first. At the end of the year the taxable profit is
 * reckoned as well, from the income and expense accounts while they are open or from the balance
 * sheet once they are closed. The possible answers are then tried in a fixed order and the first
 * that fits is returned, so later branches rely on what earlier ones have ruled out.
 */
import { hasLongTermWork } from '#shared/analiz/long-term-work.ts';
import { buildBalanceSheet } from '#shared/analiz/tablolar/balance/build.ts';
import { netResultFromBalance } from '#shared/analiz/tablolar/balance/net-result.ts';
import { buildIncomeStatement } from '#shared/analiz/tablolar/income/build.ts';
import {
  creditSum,
  debitSum,
  groupFigure,
  isPositive,
  mayHaveBeenUsed,
  wasUsed,
} from '#shared/analiz/tablolar/lines/group-sum.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { creditNetOf, isUnder, linesUnder, sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import { Decimal, ONE, toMoney, ZERO } from '#shared/money/decimal.ts';
import { defined } from '#shared/money/defined.ts';
import { estimated, type Figure, figure } from '#shared/money/figure.ts';
import { parameterDecimal, parameterSource, resolveParameter } from '#shared/parametre/versions.ts';
import { type CompanyType, corporateTaxExemption } from '#shared/sirket/companies/company-types.ts';
import { formatTRY } from '#shared/text/display.ts';
import { formatFraction } from '#shared/text/numbers.ts';
import { withOwnMemos } from '#shared/vergi/carried-memos.ts';
import { exemptDividends } from '#shared/vergi/dividends.ts';
import { notDeductibleOf } from '#shared/vergi/kkeg.ts';
import { KV_KODLARI, ownRateCode } from '#shared/vergi/parameter-codes.ts';
import { isWithheldOfWorks } from '#shared/vergi/withheld-tax.ts';
import { CLOSING_CHECKLIST_ACCOUNTS } from '../accounts.ts';
import { itemOf, unknownAmount } from '../item.ts';
import type { ChecklistInput, ChecklistItem } from '../records.ts';

const accounts = CLOSING_CHECKLIST_ACCOUNTS.value;
const item = itemOf('GECICI_VERGI');

/** Before tax, by the accounts that are still open, or else by the result that they were closed into. */
function profitOf(lines: readonly ParsedMizanLine[], openingLines: ChecklistInput['openingLines']) {
  const income = buildIncomeStatement(lines);
  // Accounts under accounts.result are passed over, so a balance left on them doesn't make the
  // books count as open. A list without any line in classes 6 and 7 counts as closed, because
  // every() holds for an empty list.
  const isClosed = linesUnder(lines, ['6', '7']).every(
    (line) => isUnder(line.accountCode, accounts.result) || creditNetOf(line).isZero(),
  );
  // Under periodic inventory the profit of the income statement isn't used. The zero makes
  // taxableProfit return null, so no tax is estimated.
  if (!isClosed) return { profit: income.periodicInventory ? ZERO : income.profitBeforeTax, isClosed };
  const printed = { income, openingLines: openingLines ?? [] };
  // A balance sheet that gives no result ends as zero too, with the same effect as above.
  return { profit: netResultFromBalance(buildBalanceSheet(lines), lines, printed).value ?? ZERO, isClosed };
}

/** Whether a tax was taken off the result. A list that leaves out closed accounts may have left out that of the tax, too. */
function boreTax(lines: readonly ParsedMizanLine[], isClosed: boolean): 'evet' | 'hayir' | 'belirsiz' {
  // Use of the tax account settles the question, whether the books are open or closed.
  if (wasUsed(lines, accounts.taxOfResult)) return 'evet';
  // The answer is 'belirsiz' only when the books are closed and the list can't tell. With open
  // books, or with class 6 listed and no sign of the tax account, it is 'hayir', which
  // provisionalTaxItem reports as a missing provision.
  const isUntold = !linesUnder(lines, ['6']).length || mayHaveBeenUsed(lines, accounts.taxOfResult);
  return isClosed && isUntold ? 'belirsiz' : 'hayir';
}

/**
 * Exists only for a positive tax base at the end of the year. A null in its place means that there
 * is nothing to tax or that the period is interim, and the branches that need an estimate are then
 * skipped.
 */
interface Taxable {
  /** Before tax. */
  profit: Decimal;
  isClosed: boolean;
  boreTax: ReturnType<typeof boreTax>;
  /** What the program reckons. */
  tax: Figure;
}

/** Only what neither past losses nor exemptions cover, and what the company itself is taxed for. */
function taxableProfit(input: ChecklistInput, provision: Decimal): Taxable | null {
  const { lines, openingLines, reliefs = ZERO, companyType } = input;
  const { profit: shown, isClosed } = profitOf(lines, openingLines);
  // The result in a closed balance sheet is what is left after the provision, so the provision is
  // added back: 750 left after a provision of 250 was a profit of 1,000. Open accounts give the
  // profit before tax already, and adding it there would count the tax twice.
  const profit = isClosed && shown.gt(0) ? shown.plus(provision) : shown;
  if (!profit.gt(0) || corporateTaxExemption(companyType as CompanyType)) return null;
  // For example, a profit of 1,000 with 50 not deductible, 100 of exempt dividends, 200 of reliefs
  // and 150 of past losses leaves a base of 600. The profit shown in the messages stays 1,000.
  const base = profit
    .plus(notDeductibleOf(withOwnMemos(lines, openingLines ?? [])))
    .minus(exemptDividends(lines))
    .minus(reliefs)
    .minus(debitSum(lines, accounts.pastLosses).value);
  if (!base.gt(0)) return null;
  return { profit, isClosed, boreTax: boreTax(lines, isClosed), tax: taxOn(base, input) };
}

/**
 * The rate is the one in force on taxDay, which is the last day of the period unless the input
 * names another.
 */
function taxOn(
  base: Decimal,
  { parameters, naceCode, period, taxDay = period.endDate }: ChecklistInput,
): Figure {
  // A rate that belongs to the company's NACE code goes before the general one.
  const version = resolveParameter(parameters, ownRateCode(naceCode) ?? KV_KODLARI.genelOran, taxDay);
  const rate = parameterDecimal(version);
  // Without a rate the figure has no amount. The missing provision is still reported then, but the
  // comparison with the booked provision is skipped.
  return version && rate
    ? estimated(
        toMoney(base.times(rate)),
        [parameterSource(version, `Kurumlar vergisi oranı ${formatFraction(rate, 2)}`)],
        `Kayıtlardan bilinen matrahın (${formatTRY(base)}) kurumlar vergisidir; oran indirimlerini içermez.`,
        'para',
      )
    : unknownAmount(
        'Vergi karşılığı, indirim ve istisnalar düşüldükten sonra kalan matrahtan hesaplanır.',
        [],
        'kurumlar vergisi oranı',
      );
}

/** Exports, production and prompt payers have up to a quarter less to pay. */
const PROVIDED_SHARE = defined('0.75', 'KVK md. 32/6-8, GVK mükerrer md. 121', '2023-01-01');

/**
 * The interim flag switches off the estimate of the tax and the demand for a set-off, which are
 * matters for the end of the year.
 */
export function provisionalTaxItem(input: ChecklistInput, interim: boolean): ChecklistItem {
  const { lines, openingLines, reliefs } = input;
  const isOpenWorks = hasLongTermWork(lines);
  // While long-term work is under way, tax withheld from it can't be set off yet, so lines whose
  // name tells of it are left out. Without such work these lines count like the rest of 193.
  const prepaid = debitSum(
    lines.filter(({ accountName }) => !(isOpenWorks && isWithheldOfWorks(accountName))),
    accounts.prepaidTax,
  );
  const provision = creditSum(lines, accounts.taxProvision);
  const offset = debitSum(lines, accounts.prepaidTaxOffset);
  /**
   * Until its corporate tax is due, 371 holds what was offset at the end of the year before: then that is credited. A trial
   * balance that was printed before that year was closed has it on 193.
   */
  const isOfYearBefore =
    interim &&
    openingLines &&
    offset.value
      .plus(sumOf(linesUnder(lines, accounts.prepaidTaxOffset), ({ creditTotal = ZERO }) => creditTotal))
      .lte(debitSum(openingLines, [...accounts.prepaidTaxOffset, ...accounts.prepaidTax]).value);
  const evidence = groupFigure(prepaid, provision);
  const taxable = interim ? null : taxableProfit(input, provision.value);
  // The phrase ends in "var" so that a message can go on with "ken" to make "varken". It is null
  // without a taxable profit, and the messages that use it are reached only when there is one.
  const known =
    taxable &&
    `${taxable.isClosed ? 'Kapanan hesapların sonucuna' : 'Gelir ve gider hesaplarına'} göre ${formatTRY(taxable.profit)} dönem kârı var`;
  // Comes first because without a provision there is nothing to set the prepaid tax off against.
  // Interim periods never get here, as their taxable is null.
  if (taxable?.boreTax === 'hayir' && !isPositive(provision)) {
    // What was already moved to 371 is named before what still stands on 193.
    const [account, paid] = isPositive(offset) ? ['371', offset] : ['193', prepaid];
    const unusable = isPositive(paid)
      ? `; ${account} hesabındaki ${formatTRY(paid.value)} peşin ödenen vergi karşılık olmadan mahsup edilemez`
      : '';
    return item('yapilmamis', {
      message: `${known}ken dönem kârı vergi karşılığı (370) ayrılmamış${unusable}.`,
      recommendation:
        'Kurumlar vergisini hesaplayıp karşılığını 691 / 370 ile kaydedin, ardından 371’deki peşin ödenen vergilerle mahsup edin.',
      evidence: isPositive(paid) ? groupFigure(paid) : figure(taxable.profit, [], { unit: 'para' }),
      impact: { label: 'Ayrılmayan vergi karşılığı (net kârı yüksek gösterir)', figure: taxable.tax },
    });
  }
  /** What could still be set off; the rest is refunded. */
  const left = Decimal.min(prepaid.value, provision.value.minus(offset.value));
  // With 300 on 193, a provision of 1,000 and 800 on 371, another 200 could be set off. If 371
  // exceeds the provision, the remainder is negative and the test fails. This has to precede the
  // answer 'yapilmis' below, which would otherwise accept a set-off that was only partly made.
  if (!interim && isPositive(offset) && left.gte(ONE))
    return item('yapilmamis', {
      message: `Vergi karşılığı (370) ${formatTRY(provision.value)}, mahsup edilen peşin vergi (371) ${formatTRY(offset.value)}; 193’te ${formatTRY(prepaid.value)} peşin ödenen vergi duruyor. Aktif ve pasif ${formatTRY(left)} kadar şişkin görünür.`,
      recommendation:
        '193’te kalan geçici vergileri ve yıl içinde kesilen stopajları (mevduat faizi gibi) 371’e aktararak 370 ile mahsup edin.',
      evidence,
      impact: {
        label: 'Mahsup edilmesi gereken tutar (bilanço büyüklüğünü şişirir)',
        figure: figure(left, evidence.sources, { unit: 'para' }),
      },
    });
  if (taxable?.tax.value && isPositive(provision)) {
    const lacking = taxable.tax.value.minus(provision.value);
    // With an estimated tax of 1,000, a provision of 700 is below 750 and is reported as lacking
    // 300, while one of 800 passes. The gap is measured against the full estimate, not against the
    // reduced share.
    if (provision.value.lt(taxable.tax.value.times(PROVIDED_SHARE.value)))
      return item('belirlenemedi', {
        message: `${known}; kurumlar vergisi yaklaşık ${formatTRY(taxable.tax.value)} iken ayrılan karşılık (370) ${formatTRY(provision.value)}.`,
        recommendation:
          'Kurumlar vergisini hesaplayıp karşılıkla karşılaştırın; aradaki fark kayıtlı olmayan bir indirim ya da istisnadan gelmiyorsa 691 / 370 kaydını tamamlayın.',
        evidence,
        impact: {
          label: 'Eksik görünen vergi karşılığı (net kârı yüksek gösterir)',
          figure: { ...taxable.tax, value: lacking },
        },
      });
  }
  // At the end of the year any amount on 371 that passed the checks above is enough. In an interim
  // period it counts only if it isn't carried over from the year before; without opening lines
  // that can't be told, and it counts.
  if (isPositive(offset) && !isOfYearBefore)
    return item('yapilmis', {
      message: `371 Dönem Kârının Peşin Ödenen Vergi ve Diğer Yükümlülükleri ${formatTRY(offset.value)}; peşin ödenen geçici vergiler vergi karşılığıyla mahsup edilmiş görünüyor.`,
      recommendation: 'Mahsup tutarını geçici vergi beyannameleri ve tahakkuk fişleriyle karşılaştırın.',
      evidence,
      impact: { label: 'Mahsup edilen peşin vergi (371)', figure: groupFigure(offset) },
    });
  // Here nothing stands on 193, 370 or 371, yet there was a profit. Since the list can't show
  // whether a tax was taken off, the answer stays open.
  if (!isPositive(prepaid) && taxable?.boreTax === 'belirsiz' && !isPositive(provision))
    return item('belirlenemedi', {
      message: `${known}; dönem kârı vergi karşılığı (370) yok, verginin başka bir hesapla ayrılıp ayrılmadığı görülemiyor.`,
      recommendation: 'Kurumlar vergisini hesaplayıp 691 / 370 ile kaydedildiğini kontrol edin.',
      evidence,
      impact: { label: 'Dönem kârının tahmini vergisi', figure: taxable.tax },
    });
  // The sum is taken again without the filter for long-term work, to tell an empty 193 from one
  // that holds only tax withheld from such work. From here on, prepaid is positive.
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
  // A taxable profit without a provision gets this far only if the tax was or may have been taken
  // off the result, since 'hayir' has returned above. Without a taxable profit, the reliefs or a
  // loss are offered as the reason.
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

  // Only the end of the year is left, with balances on both 193 and 370 and none on 371. The
  // smaller one limits the set-off: 300 prepaid against a provision of 1,000 gives 300.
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

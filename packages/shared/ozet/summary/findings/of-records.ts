// Findings in what other domains keep of the company.

import { estimated } from '../../../money/figure.ts';
import { negativeEquityStep } from '../../../sirket/companies/capital-rules.ts';
import { formatDate } from '../../../text/dates.ts';
import { formatMoney, formatTRY } from '../../../text/display.ts';
import { capitalized } from '../../../text/folding.ts';
import { formatFraction } from '../../../text/numbers.ts';
import { figureText } from '../../../text/unit-text.ts';
import { type CompanySummaryInput, dataOf, type SectionData } from '../input.ts';
import { URGENT_WEEKS } from '../rules.ts';
import { closingText, firstWeek } from '../sentences.ts';
import { absolute, byCode, type Candidate, restingOn, textOrDash } from './candidate.ts';

/**
 * Links the two ways insolvency is reported: complianceFindings merges it into the test with this
 * code, and insolvencyFindings stays silent when that test is reported.
 */
const CAPITAL_LOSS_TEST = 'TTK376';

/**
 * UYGUN and HESAPLANAMADI both fail this check, so a test that could not be computed produces no
 * finding.
 */
const needsAttention = ({ status }: { status: string }): boolean =>
  status === 'RISKLI' || status === 'DIKKAT';

/** What a company is told before anything else: its debts exceed its assets, or its capital is all but lost. */
function insolvencyOf({ statements, companyType, lostCapital }: CompanySummaryInput) {
  const equity = statements.equity.current;
  // Without an equity value nothing is concluded, even if lostCapital is set. Zero equity passes,
  // because a Decimal object is truthy, and goes on to the lostCapital check.
  if (!equity.value) return null;
  const common = { figure: equity, insolvency: true, severity: 'kritik' } as const;
  const reason = `Özkaynaklar ${formatTRY(equity.value)}.`;
  // Negative equity is checked first and hides the capital loss, so a company with both gets only
  // this message, with a step that depends on its type.
  if (equity.value.lt(0))
    return {
      ...common,
      title: 'Özkaynaklar eksi, borçlar varlıkları aşıyor',
      reason,
      moneyImpact: absolute(equity),
      action: negativeEquityStep(companyType),
    };
  // Reached with equity of zero or more. The && returns null when no capital loss was recorded,
  // which callers read as no insolvency.
  return (
    lostCapital && {
      ...common,
      title: 'Sermayenin üçte ikisi kaybedildi (TTK md. 376)',
      reason: `${reason} ${lostCapital.text}`,
      action: lostCapital.step,
    }
  );
}

/**
 * Turns the compliance tests that need attention into findings. The capital loss test is special:
 * when the statements also show insolvency, both become a single finding.
 */
export const complianceFindings = (input: CompanySummaryInput): Candidate[] =>
  (dataOf(input.compliance) ?? [])
    .filter(needsAttention)
    .map(({ code, name, status, resultText, action, unverified, sources }) => {
      // A finding that rests on an unverified parameter says so in its source label, and the flag
      // travels along so that confidenceOf can lower its confidence.
      const finding: Candidate = {
        unverified,
        sources,
        id: `uyum:${code}`,
        category: 'uyum',
        area: 'vergi',
        severity: status === 'RISKLI' ? 'yuksek' : 'orta',
        title: `Uyum testi: ${name}`,
        reason: resultText,
        sourceLabel: unverified
          ? 'Uyum Testleri · doğrulanmamış parametreyle'
          : 'Uyum Testleri · yasal parametre defteri',
        screen: 'uyum',
      };
      // Insolvency is spread over the test's finding, so its title, figure and critical severity
      // win, while id, category, area, sources and the unverified flag remain those of the test.
      // The test's text is appended unless the reason already contains it. The test's own action
      // comes first, and a null or empty one gives way to the insolvency step.
      const insolvency = code === CAPITAL_LOSS_TEST ? insolvencyOf(input) : null;
      return insolvency
        ? {
            ...finding,
            ...insolvency,
            reason: insolvency.reason.includes(resultText)
              ? insolvency.reason
              : `${insolvency.reason} ${resultText}`,
            action: action || insolvency.action,
          }
        : finding;
    });

/** Also told where the test is closed to the user or doesn't concern the company. */
export function insolvencyFindings(input: CompanySummaryInput): Candidate[] {
  const insolvency = insolvencyOf(input);
  // True only when the test is present and needs attention. An absent compliance section gives
  // undefined, so the insolvency is then reported from the balance sheet.
  const tested = dataOf(input.compliance)?.some(
    (test) => test.code === CAPITAL_LOSS_TEST && needsAttention(test),
  );
  // Together with the merge in complianceFindings this keeps the same insolvency from being told
  // twice.
  if (!insolvency || tested) return [];
  return [
    {
      ...insolvency,
      ...restingOn(insolvency.figure),
      id: 'ozkaynak:eksi',
      category: 'uyum',
      area: 'borcluluk',
      sourceLabel: 'Mali tablolar · bilanço',
      screen: 'tablolar',
    },
  ];
}

/**
 * Replaces the run of periods, semicolons and colons at the end with one period, or adds one where
 * there is none: "x;" and "x" both end as "X.". More sentences can then follow it.
 */
const sentenceOf = (text: string): string => capitalized(text.trim()).replace(/[.;:]*$/, '.');

/**
 * The level is a plain string in the input. Comparing it with the two literals drops the others
 * and also narrows it to a type that fits severity.
 */
export const taxRiskFindings = ({ taxRisk }: CompanySummaryInput): Candidate[] =>
  (dataOf(taxRisk) ?? []).flatMap(
    ({ code, name, level, message, valueText, thresholdText, evidence, figure: value }) =>
      level === 'yuksek' || level === 'orta'
        ? {
            id: `vergi:${code}`,
            category: 'vergi',
            area: 'vergi',
            severity: level,
            title: `Vergi inceleme göstergesi: ${name}`,
            reason: `${sentenceOf(message)} Değer: ${valueText}. Eşik: ${thresholdText}.`,
            sourceLabel: 'Vergi İnceleme Riski · mizan kanıtı',
            sources: evidence,
            figure: value,
            screen: 'vergi',
          }
        : [],
  );

/**
 * Each deadline becomes a finding, however many days are left; only its critical flag raises the
 * severity. Without advice the title is repeated as the reason, so the reason is not null.
 */
export const incentiveFindings = ({ incentives }: CompanySummaryInput): Candidate[] =>
  (dataOf(incentives)?.deadlines ?? []).map(({ id, title, advice, critical, daysLeft, screen }) => ({
    ...restingOn(daysLeft),
    id: `tesvik:${id}`,
    category: 'tesvik',
    area: 'vergi',
    severity: critical ? 'yuksek' : 'orta',
    title,
    reason: advice ?? title,
    sourceLabel: 'Teşvik ve destek süreleri',
    screen,
  }));

/**
 * Needs both a 'farkli' status and a computed difference. The figure keeps the sign of the
 * difference, while the text and the money impact use its absolute size. Sources of both sides are
 * joined here, and rankFindings passes them through distinctSources.
 */
export const crossCheckFindings = ({ crossCheck }: CompanySummaryInput): Candidate[] =>
  (dataOf(crossCheck) ?? [])
    .filter(({ status, diff }) => status === 'farkli' && diff.value)
    .map(({ key, label, accounting, recorded, diff }) => ({
      id: `capraz:${key}`,
      category: 'capraz',
      area: key.includes('kredi') ? 'borcluluk' : 'nakit',
      severity: 'orta',
      title: `Çapraz kontrol farkı: ${label}`,
      reason: `${label}: muhasebede ${textOrDash(accounting)}, programdaki kayıtlarda ${textOrDash(recorded)}; fark ${formatTRY(diff.value?.abs())}.`,
      moneyImpact: absolute(diff),
      sourceLabel: 'Kaynaklar · çapraz kontrol',
      sources: [...accounting.sources, ...recorded.sources],
      figure: diff,
      screen: 'capraz',
    }));

/**
 * Reports banks at or over a limit threshold. The money impact is the cut in risk that would bring
 * usage back to the warning threshold.
 */
function limitFindings({ warn, breach, usage: rows }: SectionData['limits']): Candidate[] {
  return rows.flatMap(({ bankName, currency, band, usage, limit, risk, overruns = [] }) => {
    // An overrun counts as a full limit even when the usage band alone would not, and so leads to
    // the higher severity.
    const isFull = band === 'asim' || overruns.length > 0;
    // Rows without a bank are totals of a currency and would repeat what the banks' own rows tell.
    if (!bankName || !(isFull || band === 'uyari')) return [];
    // With a warning threshold of 0.80, a limit of 1000 and a risk of 900 the excess is 900 − 800
    // = 100. It is computed for TRY only, because moneyFactorOf divides impacts by amounts from
    // the statements without converting currencies. A missing limit or risk, or an excess not
    // above zero, ends as a null impact.
    const excess = currency === 'TRY' && limit.value ? risk.value?.minus(warn.times(limit.value)) : null;
    const note = 'Kullanımı uyarı eşiğinin altına indirmek için gereken risk azaltımı (limit sabitken).';
    return {
      ...restingOn(usage),
      id: `banka:limit:${currency}:${bankName}`,
      category: 'banka',
      area: 'banka',
      severity: isFull ? 'yuksek' : 'orta',
      title: `Limit kullanımı: ${bankName} (${currency})`,
      reason: `${bankName} ${currency} limit kullanımı ${usage.value ? formatFraction(usage.value) : 'hesaplanamadı'}; limit ${formatMoney(limit.value, currency)}, risk ${formatMoney(risk.value, currency)}. Uyarı eşiği ${formatFraction(warn, 0)}, aşım eşiği ${formatFraction(breach, 0)}.${usage.status === 'kismi' && usage.note ? ` ${usage.note}` : ''}${overruns.map((text) => ` ${capitalized(text)}`).join('')}`,
      moneyImpact: excess?.gt(0)
        ? estimated(excess, [...limit.sources, ...risk.sources], note, 'para')
        : null,
      sourceLabel: 'Banka · Limit ve Findeks',
      screen: 'limit',
    };
  });
}

/**
 * Covers breached covenants and those on the edge, if they have a measured value. The id holds the
 * name but not the bank, so two covenants can share it until rankFindings numbers them.
 */
const covenantFindings = ({ items }: SectionData['covenants']): Candidate[] =>
  items
    .filter(({ result, value }) => (result === 'ihlal' || result === 'sinirda') && value.value)
    .map(({ name, bankName, rule, result, value }) => ({
      ...restingOn(value),
      id: `banka:kovenant:${name}`,
      category: 'banka',
      area: 'banka',
      severity: result === 'ihlal' ? 'yuksek' : 'orta',
      title: `Kovenant ${result === 'ihlal' ? 'ihlali' : 'sınırda'}: ${name}`,
      reason: `${name}${bankName ? ` (${bankName})` : ''}: kural ${rule}, son analizdeki ölçüm ${figureText(value)}.`,
      sourceLabel: 'Banka · Kovenantlar',
      screen: 'kovenant',
    }));

/**
 * The two sections are read independently, so a locked or failed one does not suppress the
 * findings of the other.
 */
export function bankFindings(input: CompanySummaryInput): Candidate[] {
  const limits = dataOf(input.limits);
  const covenants = dataOf(input.covenants);
  return [...(limits ? limitFindings(limits) : []), ...(covenants ? covenantFindings(covenants) : [])];
}

/**
 * Reports a negative 30-day forecast and, for each currency, the negative weeks of the cash plan.
 * Both can appear together, since they come from different figures.
 */
export function cashFindings(input: CompanySummaryInput): Candidate[] {
  const cash = dataOf(input.cash);
  if (!cash) return [];
  const { forecast30, horizonEnd, negativeWeeks } = cash;
  // Weeks are grouped so that a currency gets one finding however many of its weeks are negative.
  // Map.groupBy keeps the order of first appearance, hence the sort by currency code.
  const weeks = [...Map.groupBy(negativeWeeks, ({ currency }) => currency)]
    .sort(([a], [b]) => byCode(a, b))
    .flatMap(([currency, own]): Candidate | [] => {
      // One week stands for the whole currency: its number decides the urgency and its closing is
      // the figure. The remaining weeks show only in the count at the end of the reason.
      const first = firstWeek(own);
      if (!first) return [];
      return {
        ...restingOn(first.closing),
        id: `nakit:hafta:${currency}`,
        category: 'nakit',
        area: 'nakit',
        severity: first.week <= URGENT_WEEKS ? 'yuksek' : 'orta',
        title: `13 haftalık nakit planında açık (${currency})`,
        reason: `${currency} kapanışı ${first.week}. haftada (${formatDate(first.start)} – ${formatDate(first.end)}) ${closingText(first)} ile eksiye düşüyor; planda ${own.length} hafta eksi.`,
        moneyImpact: currency === 'TRY' ? absolute(first.closing) : null,
        sourceLabel: 'Nakit ve ödemeler · 13 Haftalık Nakit Planı',
        screen: 'nakit-plani',
      };
    });
  // The optional call gives undefined for a missing forecast, so a missing, zero or positive
  // forecast all return the weeks alone.
  if (!forecast30.value?.lt(0)) return weeks;
  const forecast: Candidate = {
    ...restingOn(forecast30),
    id: 'nakit:30-gun',
    category: 'nakit',
    area: 'nakit',
    severity: 'kritik',
    title: '30 gün sonu nakit tahmini eksi',
    reason: `Bugünkü bakiye, beklenen tahsilatlar ve vadesi gelen ödemelere göre ${formatDate(horizonEnd)} tarihinde tahmini bakiye ${formatTRY(forecast30.value)}.`,
    moneyImpact: absolute(forecast30),
    sourceLabel: 'Nakit ve ödemeler · Günlük Finans tahmini',
    screen: 'gunluk-finans',
  };
  return [forecast, ...weeks];
}

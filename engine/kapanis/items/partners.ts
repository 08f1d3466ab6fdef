import {
  creditSum,
  debitSum,
  type GroupSum,
  groupFigure,
  incomeAccountsOpen,
  isPositive,
  wasUsed,
} from '#shared/analiz/tablolar/lines/group-sum.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { debitNetOf } from '#shared/analiz/tablolar/lines/sums.ts';
import { addDays, daysBetween } from '#shared/dates/iso-date.ts';
import { addMonths, monthOf } from '#shared/dates/months.ts';
import { type Decimal, toMoney, ZERO } from '#shared/money/decimal.ts';
import { estimated, type Figure } from '#shared/money/figure.ts';
import { TCMB_AVANS_FAIZ_KODU } from '#shared/parametre/codes.ts';
import { ParameterReader } from '#shared/parametre/reader.ts';
import {
  approvalWord,
  type ParameterVersion,
  parameterDecimal,
  parameterSource,
  resolveParameter,
} from '#shared/parametre/versions.ts';
import { FULL_YEAR_MONTHS } from '#shared/sirket/periods/periods.ts';
import { formatTRY } from '#shared/text/display.ts';
import { foldChars } from '#shared/text/folding.ts';
import { formatFraction } from '#shared/text/numbers.ts';
import { CLOSING_CHECKLIST_ACCOUNTS } from '../accounts.ts';
import { itemOf, unknownAmount } from '../item.ts';
import type { ChecklistInput, ChecklistItem } from '../records.ts';

const accounts = CLOSING_CHECKLIST_ACCOUNTS.value;
const item = itemOf('ORTAK_CARI');

const PARTNER_ACCOUNTS = [...accounts.partnerReceivables, ...accounts.partnerPayables];
const CHARGE_INTEREST =
  'Ortakların günlük bakiyeleri üzerinden emsal faiz oranıyla adat hesaplayın; faizi KDV’li faturayla yansıtıp 642 hesabına kaydedin.';

/** The income that names itself as interest on what partners owe. Without any, it may still hide in other interest. */
export const partnerInterestOf = (lines: readonly ParsedMizanLine[]): GroupSum =>
  creditSum(lines.filter(namesPartnerInterest), [...accounts.interestIncome, ...accounts.otherIncome]);

export function partnerItem(input: ChecklistInput): ChecklistItem {
  const { lines } = input;
  // What one partner has lent the company doesn't pay for what another has drawn, whichever account shows it.
  const drawn = debitSum(
    lines.filter((line) => debitNetOf(line).greaterThan(0)),
    PARTNER_ACCOUNTS,
  );
  const evidence = groupFigure(drawn);
  if (!drawn.found && !wasUsed(lines, accounts.partnerReceivables)) return withoutReceivable(lines);

  const charged = partnerInterestOf(lines);
  if (isPositive(charged))
    return item('yapilmis', {
      message: `Ortaklardan alacak ${formatTRY(drawn.value)}; ${formatTRY(charged.value)} adat faizi gelir kaydedilmiş.`,
      recommendation:
        'Faizi ortakların günlük bakiyeleri ve emsal faiz oranıyla yeniden hesaplayıp faturasını kontrol edin.',
      evidence,
      impact: { label: 'Kaydedilen adat faizi', figure: groupFigure(charged) },
    });
  if (!drawn.found)
    return item('belirlenemedi', {
      message:
        'Ortaklardan alacaklar (131 / 231) dönem içinde hareket görmüş, dönem sonunda borç bakiyesi vermiyor; adat dönem içindeki bakiyeler için de hesaplanır.',
      recommendation: CHARGE_INTEREST,
      evidence,
    });

  const finding = (conclusion: string) => ({
    message: `Ortaklardan alacak ${formatTRY(drawn.value)}${conclusion}.`,
    recommendation: CHARGE_INTEREST,
    evidence,
    impact: { label: 'Dönemin adat faizi (KDV hariç)', figure: interestOn(drawn, input) },
  });
  if (wasUsed(lines, accounts.interestIncome))
    return item(
      'belirlenemedi',
      finding('; faiz geliri (642) var, ancak ortaklardan mı, mevduattan mı geldiği anlaşılamıyor'),
    );
  if (!incomeAccountsOpen(lines))
    return item('belirlenemedi', finding('; gelir hesapları bakiye vermediği için faiz kaydı görülemiyor'));
  return item(
    'yapilmamis',
    finding(
      ' iken faiz geliri (642) yok; ortaklara faizsiz kullandırılan para örtülü kazanç dağıtımı sayılabilir',
    ),
  );
}

function withoutReceivable(lines: readonly ParsedMizanLine[]): ChecklistItem {
  const lent = creditSum(lines, accounts.partnerPayables);
  return item('uygulanmaz', {
    message: lent.found
      ? `Ortaklardan alacak yok. Ortaklara borç ${formatTRY(lent.value)} için faiz işletmek zorunlu değildir; işletiliyorsa örtülü sermaye sınırı (KVK md. 12) gözetilmelidir.`
      : 'Mizanda ortak cari hesabı (131, 231, 331, 431) bakiyesi yok.',
    recommendation: 'Ortaklara para kullandırıldığında dönem sonunda adat hesaplayın.',
    evidence: groupFigure(lent),
  });
}

const namesPartnerInterest = ({ accountName }: ParsedMizanLine) =>
  /\badat|\bortak(lar(dan|a)?)?\b.*\bfaiz/.test(foldChars(accountName));

/** Each rate counts for the days of the period on which it was in force. */
function averageRate({ parameters, period: { endDate, months } }: ChecklistInput) {
  const first = `${addMonths(monthOf(endDate), 1 - months)}-01`;
  const changes = new ParameterReader(parameters)
    .versionsBetween(TCMB_AVANS_FAIZ_KODU, first, endDate)
    .map(({ validFrom }) => validFrom);
  const starts = [...new Set([first, ...changes.filter((day) => day > first)])];
  const next = addDays(endDate, 1);
  let weighted = ZERO;
  const versions: (ParameterVersion & { rate: Decimal })[] = [];
  for (const [index, from] of starts.entries()) {
    const version = resolveParameter(parameters, TCMB_AVANS_FAIZ_KODU, from);
    const rate = parameterDecimal(version);
    if (!version || !rate?.greaterThan(0)) return null;
    versions.push({ ...version, rate });
    weighted = weighted.plus(rate.times(daysBetween(from, starts[index + 1] ?? next) ?? 0));
  }
  return { rate: weighted.dividedBy(daysBetween(first, next) ?? 1), versions };
}

function interestOn({ value, sources }: GroupSum, input: ChecklistInput): Figure {
  const { period } = input;
  const average = averageRate(input);
  if (!average)
    return unknownAmount(
      `Emsal faiz oranı (${TCMB_AVANS_FAIZ_KODU}) yasal parametre defterinde olmadığı için adat faizi tahmin edilemedi.`,
      sources,
      'emsal faiz oranı',
    );
  const { rate, versions } = average;
  const unconfirmed = versions.find(({ status }) => status !== 'ONAYLI');
  const word = approvalWord(unconfirmed ?? { status: 'ONAYLI' });
  const rateText = `TCMB avans faiz oranı${versions.length > 1 ? 'nın dönem ortalaması' : ''} ${formatFraction(rate, 2)} (${word})`;
  return estimated(
    toMoney(value.times(rate).times(period.months).dividedBy(FULL_YEAR_MONTHS)),
    [
      ...sources,
      ...versions.map((version) =>
        parameterSource(
          version,
          `TCMB avans faiz oranı ${formatFraction(version.rate, 2)} (${approvalWord(version)})`,
        ),
      ),
    ],
    `Dönem sonu bakiyesinin ${period.months} ay boyunca sürdüğü varsayıldı; ${rateText} kullanıldı. Gerçek adat günlük bakiyelerden hesaplanır.`,
    'para',
  );
}

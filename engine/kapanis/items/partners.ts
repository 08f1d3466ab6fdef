import {
  CURRENT_ACCOUNTS,
  INTEREST,
  isPartnerAmongOthers,
  lenderOf,
  OF_PARTNERS_INTEREST,
  OTHER_CURRENT_ACCOUNTS,
} from '#shared/analiz/accounts/current-accounts.ts';
import {
  creditSum,
  debitSum,
  type GroupSum,
  groupFigure,
  incomeAccountsOpen,
  isPositive,
  mayHaveBeenUsed,
  wasUsed,
} from '#shared/analiz/tablolar/lines/group-sum.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { debitNetOf, isUnder, linesUnder, sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import { addDays, daysBetween } from '#shared/dates/iso-date.ts';
import { addMonths, monthOf, monthRange } from '#shared/dates/months.ts';
import { combineSum } from '#shared/money/combine.ts';
import { type Decimal, toMoney, ZERO } from '#shared/money/decimal.ts';
import { defined } from '#shared/money/defined.ts';
import { estimated, type Figure, figure } from '#shared/money/figure.ts';
import { TCMB_AVANS_FAIZ_KODU } from '#shared/parametre/codes.ts';
import { ParameterReader } from '#shared/parametre/reader.ts';
import {
  approvalWord,
  type ParameterSet,
  type ParameterVersion,
  parameterDecimal,
  parameterSource,
  resolveParameter,
} from '#shared/parametre/versions.ts';
import { outsideCapitalRule } from '#shared/sirket/companies/capital-rules.ts';
import { FULL_YEAR_MONTHS } from '#shared/sirket/periods/periods.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { formatTRY } from '#shared/text/display.ts';
import { foldChars } from '#shared/text/folding.ts';
import { formatFraction } from '#shared/text/numbers.ts';
import {
  advanceRate,
  type DayBalances,
  type HighestBalance,
  highestBalance,
  highestOfDays,
  interestOfYear,
  PARTNER_ACCOUNTS,
  toldAccounts,
  type YearLedger,
} from '#shared/vergi/adat/year.ts';
import { interestOfLent } from '../../analiz/cash-flow/outside-business.ts';
import { CLOSING_CHECKLIST_ACCOUNTS } from '../accounts.ts';
import { itemOf, unknownAmount } from '../item.ts';
import type { ChecklistInput, ChecklistItem } from '../records.ts';

const accounts = CLOSING_CHECKLIST_ACCOUNTS.value;
const item = itemOf('ORTAK_CARI');

const CHARGE_INTEREST =
  'Ortakların günlük bakiyeleri üzerinden emsal faiz oranıyla adat hesaplayın; faizi KDV’li faturayla yansıtıp 642 hesabına kaydedin.';
/** What would tell the days, where only the last one is known. */
export const LEDGER_OF_PARTNERS =
  'ortak hesaplarının (131, 231, 331, 431) yıl başından dönem sonuna kadarki muavinini yükleyin ya da yevmiyeyi muhasebe programından aktarın';
const ONLY_LAST_DAY = `dönem içindeki günlük bakiyeler bilinmiyor; ${LEDGER_OF_PARTNERS}`;
/** Less than this share of what is due is a token. */
const BOOKED_SHARE = defined('0.5', 'Programın kendi genel dikkat eşiği.', '2026-01-01');

export interface PartnerBooks {
  lines: readonly ParsedMizanLine[];
  parameters: ParameterSet;
  /** Its length tells the interest where no ledger tells the days. */
  period: { months: number; endDate: string };
  /** What moved on the partners' accounts; none without a ledger. */
  ledger?: YearLedger | null | undefined;
  /** With what those accounts stood when earlier periods of the fiscal year closed. */
  earlierBalances?: readonly DayBalances[] | undefined;
}

export interface PartnerInterest {
  /** What partners owe on the last day, each account by itself. */
  drawn: GroupSum;
  /** The most that they owed on one day before the last one, as far as it is known; none where nothing was owed. */
  highest: HighestBalance | null;
  /** A ledger tells each day; else the interest is an estimate from the days that trial balances show. */
  knowsDays: boolean;
  /** Whether they owed anything on any day. */
  owed: 'evet' | 'hayir' | 'belirsiz';
  /** What the program reckons, without VAT. */
  due: Figure;
  /** The income that is named as interest on what partners owe, else all interest: it may be anybody's. */
  charged: GroupSum;
  booked: 'evet' | 'hayir' | 'belirsiz';
  /** Why it isn't known whether anything was owed, or is booked. */
  reason: string | null;
}

const isOfPartners = (code: string) => isUnder(code, PARTNER_ACCOUNTS);

/** What partners owed over the year, and whether the interest on it is booked: the one answer for whoever asks. */
export function partnerInterestOf(books: PartnerBooks): PartnerInterest {
  const { lines, parameters } = books;
  // What one partner has lent the company doesn't pay for what another has drawn, whichever account shows it.
  const own = owedOn(lines);
  const named = owedOn(
    lines.filter(({ accountCode, accountName }) => isPartnerAmongOthers(accountCode, accountName)),
    OTHER_CURRENT_ACCOUNTS,
  );
  const drawn = {
    value: own.value.plus(named.value),
    sources: [...own.sources, ...named.sources],
    found: own.found || named.found,
  };
  const told = toldAccounts(books.ledger, lines, isOfPartners);
  const ofLedger = told.untold.length ? null : told.ledger;
  const byDays = ofLedger && highestBalance(ofLedger, 'borc');
  const highest = byDays ?? highestOfDays(books.earlierBalances ?? [], isOfPartners);
  // A ledger of other accounts alone tells nothing of what an earlier trial balance shows.
  const days = byDays || !highest ? ofLedger : null;
  const dueOnOwn = days ? interestByDays(days, parameters) : interestOn(own, books);
  // Ledgers are read for the partners' own accounts.
  const due = named.found
    ? combineSum([dueOnOwn, interestOn(named, { ...books, earlierBalances: [] })], 'para')
    : dueOnOwn;
  const moved = !days && mayHaveBeenUsed(lines, accounts.partnerReceivables);
  const owed = drawn.found || highest ? 'evet' : moved ? 'belirsiz' : 'hayir';
  return {
    drawn,
    highest,
    knowsDays: days !== null,
    owed,
    due,
    ...bookedInterest(lines, due, days !== null, owed),
  };
}

function bookedInterest(
  lines: readonly ParsedMizanLine[],
  due: Figure,
  knowsDays: boolean,
  owed: PartnerInterest['owed'],
): Pick<PartnerInterest, 'charged' | 'booked' | 'reason'> {
  const income = [...accounts.interestIncome, ...accounts.otherIncome];
  const named = creditSum(linesUnder(lines, income).filter(namesPartnerInterest), income);
  const any = creditSum(lines, accounts.interestIncome);
  if (owed === 'belirsiz')
    return { charged: isPositive(named) ? named : any, booked: 'belirsiz', reason: ONLY_LAST_DAY };
  if (isPositive(named)) {
    if (!due.value || named.value.gte(due.value.times(BOOKED_SHARE.value)))
      return { charged: named, booked: 'evet', reason: null };
    return knowsDays
      ? { charged: named, booked: 'hayir', reason: null }
      : { charged: named, booked: 'belirsiz', reason: ONLY_LAST_DAY };
  }
  if (wasUsed(lines, accounts.interestIncome))
    return {
      charged: any,
      booked: 'belirsiz',
      reason: 'faiz gelirinin (642) ortaklardan mı, mevduattan mı geldiği anlaşılamıyor',
    };
  return incomeAccountsOpen(lines)
    ? { charged: any, booked: 'hayir', reason: null }
    : {
        charged: any,
        booked: 'belirsiz',
        reason: 'gelir hesapları bakiye vermediği için faiz kaydı görülemiyor',
      };
}

/** "1.400.000,00 ₺ (01.03.2025)" */
export const highestText = ({ value, day }: HighestBalance): string =>
  `${formatTRY(value)} (${formatDateTR(day)})`;

/** Without a ledger the days between two trial balances aren't known. */
export const dueInterestText = ({ value, status }: Figure): string =>
  value ? `hesaplanan adat faizi ${status === 'kesin' ? '' : 'yaklaşık '}${formatTRY(value)}` : '';

export function partnerItem(input: ChecklistInput): ChecklistItem {
  const own = itemOfPartners(input);
  const loans = outsideCapitalRule('ORTAK_ADATI', input.companyType) ? null : affiliateLoans(input);
  if (!loans) return own;
  if (own.status === 'uygulanmaz')
    return item('belirlenemedi', {
      message: `Ortaklardan alacak yok. ${loans.text}`,
      recommendation: loans.advice,
      evidence: groupFigure(loans.lent),
    });
  return {
    ...own,
    status: own.status === 'yapilmis' ? 'belirlenemedi' : own.status,
    message: `${own.message} ${loans.text}`,
    recommendation: `${own.recommendation} ${loans.advice}`,
  };
}

function itemOfPartners(input: ChecklistInput): ChecklistItem {
  const { drawn, highest, owed, due, charged, booked, reason } = partnerInterestOf({
    ...input,
    ledger: input.partnerYear,
    earlierBalances: input.earlierBalances,
  });
  if (owed === 'hayir') return withoutReceivable(input.lines);
  const evidence = groupFigure(drawn);
  const outside = outsideCapitalRule('ORTAK_ADATI', input.companyType);
  if (outside) return item('uygulanmaz', { message: outside, recommendation: 'İşlem gerekmiyor.', evidence });
  if (owed === 'belirsiz')
    return item('belirlenemedi', {
      message: `Ortaklardan alacaklar (131 / 231) mizanda var, dönem sonunda borç bakiyesi vermiyor; ${reason}.`,
      recommendation: CHARGE_INTEREST,
      evidence,
    });

  const most = highest?.value.gt(drawn.value) ? `, yıl içinde en çok ${highestText(highest)}` : '';
  const subject = `Ortaklardan alacak ${formatTRY(drawn.value)}${most}`;
  const dueText = due.value ? `; ${dueInterestText(due)}` : '';
  if (booked === 'evet')
    return item('yapilmis', {
      message: `${subject}; ${formatTRY(charged.value)} adat faizi gelir kaydedilmiş.`,
      recommendation:
        'Faizi ortakların günlük bakiyeleri ve emsal faiz oranıyla yeniden hesaplayıp faturasını kontrol edin.',
      evidence,
      impact: { label: 'Kaydedilen adat faizi', figure: groupFigure(charged) },
    });
  const booking = isPositive(charged) ? `, kaydedilen faiz geliri ${formatTRY(charged.value)}` : '';
  const conclusion =
    booked === 'belirsiz'
      ? `${reason}`
      : `${isPositive(charged) ? 'kaydedilen faiz bunun yarısına ulaşmıyor' : 'faiz geliri (642) yok'}; ortaklara faizsiz kullandırılan para örtülü kazanç dağıtımı sayılabilir`;
  return item(booked === 'belirsiz' ? 'belirlenemedi' : 'yapilmamis', {
    message: `${subject}${dueText}${booking}; ${conclusion}.`,
    recommendation: CHARGE_INTEREST,
    evidence,
    impact: { label: 'Dönemin adat faizi (KDV hariç)', figure: due },
  });
}

/**
 * Interest is due on these loans, too; none where nothing was lent. What is no loan stands on the same accounts, so
 * nobody can tell from them how much is due.
 */
export function affiliateLoans({
  lines,
  sisterAccounts = [],
}: Pick<ChecklistInput, 'lines' | 'sisterAccounts'>): {
  lent: GroupSum;
  text: string;
  advice: string;
} | null {
  const whoseIs = ({ accountCode, accountName }: Pick<ParsedMizanLine, 'accountCode' | 'accountName'>) =>
    lenderOf(accountCode, accountName, sisterAccounts.includes(accountCode));
  const lent = owedOn(
    lines.filter((line) => whoseIs(line) === 'lent'),
    CURRENT_ACCOUNTS.lent,
  );
  if (!isPositive(lent)) return null;
  const named = creditSum(interestOfLent(lines, whoseIs), accounts.interestIncome);
  const charged = creditSum(lines, accounts.interestIncome);
  const booked = isPositive(named)
    ? `bunlardan ${formatTRY(named.value)} faiz geliri kaydedilmiş. Emsal faizin altında kalan kısım`
    : isPositive(charged)
      ? `kaydedilen ${formatTRY(charged.value)} faiz gelirinin (642) bunlara ait olup olmadığı anlaşılamıyor. Faizsiz kullandırılan ödünç para`
      : 'faiz geliri (642) yok. Faizsiz kullandırılan ödünç para';
  return {
    lent,
    text: `Grup şirketlerinden, iştiraklerden ve bağlı ortaklıklardan alacak ${formatTRY(lent.value)}; ${booked} örtülü kazanç dağıtımı sayılabilir.`,
    advice:
      'Grup şirketlerinden, iştiraklerden ve bağlı ortaklıklardan alacağın ödünç para olan kısmı için günlük bakiyeler üzerinden emsal faiz hesaplayın; faizi KDV’li faturayla yansıtıp 642 hesabına kaydedin.',
  };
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

/** "Ortaklardan alınan faiz", "Ortağın cari hesap faizi", "Faiz gelirleri (ortaklar)"; not that of subsidiaries. */
const namesPartnerInterest = ({ accountName }: ParsedMizanLine) =>
  [OF_PARTNERS_INTEREST, INTEREST].every((words) => words.test(foldChars(accountName)));

const RATE_MISSING = `Emsal faiz oranı (${TCMB_AVANS_FAIZ_KODU}) yasal parametre defterinde olmadığı için adat faizi hesaplanamadı.`;

/** Each rate counts for the days of the period on which it was in force. */
function averageRate(parameters: ParameterSet, { endDate, months }: PartnerBooks['period']) {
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

/** From each day's balance at that day's rate. */
function interestByDays(days: YearLedger, parameters: ParameterSet): Figure {
  const { value, sources } = interestOfYear(days, advanceRate(parameters));
  return value
    ? figure(value, sources, { unit: 'para' })
    : unknownAmount(RATE_MISSING, sources, 'emsal faiz oranı');
}

const owedOn = (lines: readonly ParsedMizanLine[], on: readonly string[] = PARTNER_ACCOUNTS): GroupSum =>
  debitSum(
    linesUnder(lines, on).filter((line) => debitNetOf(line).greaterThan(0)),
    on,
  );

/** What a trial balance shows is taken to have been owed since the one before it. */
function interestOn(drawn: GroupSum, { parameters, period, earlierBalances = [] }: PartnerBooks): Figure {
  const earlier = earlierBalances
    .map(({ day, lines }) => ({ endDate: day, ...owedOn(lines) }))
    .sort((a, b) => a.endDate.localeCompare(b.endDate));
  const known = [...earlier, { endDate: period.endDate, ...drawn }].filter(isPositive);
  const sources = known.flatMap((owed) => owed.sources);
  const average = averageRate(parameters, period);
  if (!average) return unknownAmount(RATE_MISSING, sources, 'emsal faiz oranı');
  const { rate, versions } = average;
  const ends = [
    addMonths(monthOf(period.endDate), -period.months),
    ...earlier.map(({ endDate }) => monthOf(endDate)),
  ];
  const interest = sumOf(known, ({ endDate, value }) => {
    const before = ends.findLast((month) => month < monthOf(endDate)) ?? monthOf(endDate);
    const months = monthRange(addMonths(before, 1), monthOf(endDate)).length;
    const own = months === period.months ? rate : averageRate(parameters, { endDate, months })?.rate;
    return value
      .times(own ?? rate)
      .times(months)
      .dividedBy(FULL_YEAR_MONTHS);
  });
  const unconfirmed = versions.find(({ status }) => status !== 'ONAYLI');
  const word = approvalWord(unconfirmed ?? { status: 'ONAYLI' });
  const rateText = `TCMB avans faiz oranı${versions.length > 1 ? 'nın dönem ortalaması' : ''} ${formatFraction(rate, 2)} (${word})`;
  const assumed = earlier.some(isPositive)
    ? 'Her mizandaki bakiyenin bir önceki mizandan beri sürdüğü varsayıldı; o ayların TCMB avans faiz oranı'
    : `Dönem sonu bakiyesinin ${period.months} ay boyunca sürdüğü varsayıldı; ${rateText}`;
  return estimated(
    toMoney(interest),
    [
      ...sources,
      ...versions.map((version) =>
        parameterSource(
          version,
          `TCMB avans faiz oranı ${formatFraction(version.rate, 2)} (${approvalWord(version)})`,
        ),
      ),
    ],
    `${assumed} kullanıldı. Gerçek adat günlük bakiyelerden hesaplanır.`,
    'para',
  );
}

/*
 * Compares what a company owes its partners and related parties with a multiple of its equity, and
 * turns the result into an outcome, amounts with their sources, and Turkish texts. Accounts are
 * first weighed by the narrowest mark that covers them, or by their account group where none does.
 * relatedDebtOf then picks the day with the highest weighed sum from the last day, the ledger and
 * earlier closings. ortuluSermayeDegerlendir sets that debt, or a higher declared one, against the
 * limit. Where no excess is found but the books can't rule one out, the outcome is HESAPLANAMADI
 * instead of a pass.
 */
import { canonicalCode, digitKey } from '#shared/analiz/accounts/account-code.ts';
import type { BalanceSheet } from '#shared/analiz/tablolar/balance/balance-sheet.ts';
import {
  lacksBalanceSheet,
  NO_BALANCE_SHEET,
  UNKNOWN_BALANCE,
} from '#shared/analiz/tablolar/lines/income-alone.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { mizanRef } from '#shared/analiz/tablolar/lines/source-refs.ts';
import { creditNetOf, hasTurnovers, isUnder, sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import type { ThinCapitalisation } from '#shared/belge/taninma/beyanname/meta.ts';
import { D, Decimal, ONE, toMoney, ZERO } from '#shared/money/decimal.ts';
import { defined } from '#shared/money/defined.ts';
import { type Figure, figure } from '#shared/money/figure.ts';
import type { SourceRef } from '#shared/money/source-ref.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { formatRatio, formatTRY } from '#shared/text/display.ts';
import type { ComplianceStatus } from '#shared/uyum/compliance/status.ts';
import type {
  ExpenseEffect,
  RelatedPartyRelation,
  ThinCapOutcome,
} from '#shared/uyum/compliance/thin-cap.ts';
import {
  AFFILIATE_DEBTS,
  type DayBalances,
  highestBalance,
  PARTNER_ACCOUNTS,
  toldAccounts,
  type YearLedger,
} from '#shared/vergi/adat/year.ts';
import { chooseEquity, equityWithoutProfit } from '#shared/vergi/uyum/equity-basis.ts';

/** What a partner has lent may stand on his account of receivables, as a credit balance. */
const REVERSED_ACCOUNTS = ['131', '231'];
const isReversed = ({ accountCode }: { accountCode: string }) => isUnder(accountCode, REVERSED_ACCOUNTS);
/**
 * A credit balance of 1,000 owed to a related bank enters the debt as 500.
 */
const RELATED_BANK_SHARE = defined(D('0.5'), 'KVK md. 12/2', '2006-01-01');
/**
 * A mark no longer than this names a whole main account, so comparing digits is enough for it.
 */
const MAIN_CODE_LENGTH = 3;

/**
 * Where several marks cover one account, the one with the most digits decides label, relation and
 * expense effect together; they aren't merged.
 */
export interface RelatedPartyMark {
  accountCode: string;
  label: string;
  relation: RelatedPartyRelation;
  expenseEffect: ExpenseEffect;
}

/** The thin-capitalisation table of the corporate tax return. */
interface Declared {
  equity: Decimal | null;
  /**
   * Can raise the debt found in the books but never lowers it.
   */
  maxDebt: Decimal | null;
  /**
   * An amount above zero here or in fxLoss settles the expense effect as "var", whatever the marks
   * say.
   */
  interest: Decimal | null;
  fxLoss: Decimal | null;
}

export const declaredThinCap = (table: ThinCapitalisation | null | undefined): Declared | null =>
  table
    ? {
        equity: table.ozSermaye,
        maxDebt: table.ortakBorcEnYuksek,
        interest: table.faizGideri,
        fxLoss: table.kurFarkiGideri,
      }
    : null;

/**
 * The whole input also goes to chooseEquity; the opening books and the founding day are used here
 * for nothing else.
 */
export interface ThinCapInput {
  coefficient: Decimal;
  lines: readonly ParsedMizanLine[];
  periodEndEquity: Decimal;
  openingLines?: readonly ParsedMizanLine[] | null;
  openingSheet?: BalanceSheet | null | undefined;
  /** Its company was founded on this day of the fiscal year. */
  foundedOn?: string | null | undefined;
  declared?: Declared | null;
  marks?: readonly RelatedPartyMark[] | undefined;
  /** What moved on the accounts of partners and marked persons; none without a ledger. */
  partnerYear?: YearLedger | null | undefined;
  /** With what they stood when earlier periods of the fiscal year closed. */
  earlierBalances?: readonly DayBalances[] | undefined;
}

const DEEMED_DIVIDEND =
  'Kur farkı dışındaki faiz ve benzeri tutarlar dönemin son günü dağıtılmış kâr payı sayılır (KVK md. 12/7); bu kâr payından vergi kesintisi yapılması gerekebilir.';

/**
 * The calculation doesn't deduct such loans, so each action for an exceeded limit opens with this
 * reminder.
 */
const PASSED_ON =
  'Ortağın ya da grup şirketinin bankadan alıp aynı şartlarla kullandırdığı kredi örtülü sermaye sayılmaz (KVK md. 12/6): ilişkili borçta varsa önce onu düşün.';

/**
 * An exceeded limit is RISKLI unless each component is marked as causing no expense and the return
 * declares none; then it is DIKKAT. The texts of HESAPLANAMADI assume that the debt is what's
 * unknown.
 */
const OUTCOMES: Readonly<
  Record<ThinCapOutcome, { status: ComplianceStatus; outcomeLabel: string; action: string }>
> = {
  HESAPLANAMADI: {
    status: 'HESAPLANAMADI',
    outcomeLabel: 'Dönem içi borç bilinmiyor',
    action:
      'Ortakların ve ilişkili kişilerin hesaplarını içeren muavini yükleyin ya da yevmiyeyi muhasebe programından aktarın, sonra analizi yeniden çalıştırın.',
  },
  BORC_YOK: {
    status: 'UYGUN',
    outcomeLabel: 'İlişkili borç yok',
    action:
      'Ortak veya ilişkili kişi borcu başka hesaplarda izleniyorsa o hesapları ilişkili taraf olarak işaretleyin.',
  },
  KAPSAM_DISI: {
    status: 'UYGUN',
    outcomeLabel: 'Sınırın altında',
    action:
      'Sınır hesap döneminin her günü için geçerlidir; dönem içindeki en yüksek bakiyeyi muavinden kontrol edin.',
  },
  KAPSAMDA_GIDER_ETKISI_YOK: {
    status: 'DIKKAT',
    outcomeLabel: 'Sınır aşıldı, gider etkisi yok',
    action: `${PASSED_ON} Aşan kısım için faiz ve kur farkı gideri yazılmadığını belgeleyin; borcu sermayeye eklemeyi değerlendirin.`,
  },
  KAPSAMDA_GIDER_ETKISI: {
    status: 'RISKLI',
    outcomeLabel: 'Sınır aşıldı, gider etkisi var',
    action: `${PASSED_ON} Aşan kısma isabet eden faiz ve kur farkı giderlerini KKEG olarak dikkate alın (KVK md. 11/1-b). ${DEEMED_DIVIDEND}`,
  },
  KAPSAMDA_ETKI_BILINMIYOR: {
    status: 'RISKLI',
    outcomeLabel: 'Sınır aşıldı, gider etkisi bilinmiyor',
    action: `${PASSED_ON} Bu borçlar için faiz veya kur farkı gideri yazılıp yazılmadığını belirleyin ve ilişkili taraf işaretlemesine girin. ${DEEMED_DIVIDEND}`,
  },
};

/**
 * Laid over the HESAPLANAMADI entry when the equity is what's missing, so that the user is asked
 * for last year's trial balance and not for a ledger. The status stays.
 */
const OPENING_UNKNOWN = {
  outcomeLabel: 'Dönem başı özkaynak bilinmiyor',
  action: 'Önceki yıl sonunun mizanını yükleyip analiz edin, sonra bu dönemin analizini yeniden çalıştırın.',
};

const OUTCOME_OF_EFFECT = {
  var: 'KAPSAMDA_GIDER_ETKISI',
  yok: 'KAPSAMDA_GIDER_ETKISI_YOK',
  bilinmiyor: 'KAPSAMDA_ETKI_BILINMIYOR',
} as const;

const hasSeparators = (code: string) => canonicalCode(code).includes('.');

/**
 * A mark covers its sub-accounts: "320.1" covers "320 1 7", but not "320.10". Codes without separators are compared by
 * their digits alone.
 */
export function covers({ accountCode }: Pick<RelatedPartyMark, 'accountCode'>, code: string): boolean {
  const [mark, account] = [canonicalCode(accountCode), canonicalCode(code)];
  // An account without separators doesn't show where its segments end, so here "336.1" covers
  // "33610" as well, though it wouldn't cover "336.10".
  if (mark.length <= MAIN_CODE_LENGTH || !hasSeparators(account))
    return digitKey(account).startsWith(digitKey(mark));
  // The closing dot on both sides makes the match end at a segment: "320.1.7." starts with
  // "320.1.", "320.10." doesn't.
  if (hasSeparators(mark)) return `${account}.`.startsWith(`${mark}.`);
  const segments = account.split('.');
  // A mark without separators must equal the first segments joined. "33601" covers "336.01.005"
  // through "336" + "01", while "3360" ends inside a segment and doesn't.
  return segments.some((_, index) => segments.slice(0, index + 1).join('') === mark);
}

/**
 * More digits mean a narrower mark. Marks of equal length keep the order in which they were given,
 * and the caller's array isn't changed.
 */
const narrowestFirst = (marks: readonly RelatedPartyMark[]) =>
  marks.toSorted((a, b) => digitKey(b.accountCode).length - digitKey(a.accountCode).length);

/** Marks under which a trial balance has no account. */
export const marksWithoutAccount = (
  marks: readonly RelatedPartyMark[],
  lines: readonly Pick<ParsedMizanLine, 'accountCode'>[],
): RelatedPartyMark[] => marks.filter((mark) => !lines.some(({ accountCode }) => covers(mark, accountCode)));

interface Account {
  accountCode: string;
  accountName: string;
}

/** What an account is to the limit; none of another one. The narrowest mark tells it. */
const countingOf = (marks: readonly RelatedPartyMark[]) => {
  const ordered = narrowestFirst(marks);
  return ({ accountCode, accountName }: Account) => {
    const code = accountCode.trim();
    const mark = ordered.find((candidate) => covers(candidate, code));
    // Depends on the code alone, so a mark on a partner's account changes its relation or label
    // but leaves it among the partners' debts.
    const ofPartner = isUnder(code, PARTNER_ACCOUNTS);
    if (!mark && !ofPartner && !isUnder(code, AFFILIATE_DEBTS)) return null;
    const usual = ofPartner ? 'ortak' : 'iliskili_kisi';
    // Without a mark the account's own name, the relation usual for its group and an unknown
    // expense effect stand in.
    const { label = accountName, relation = usual, expenseEffect = 'bilinmiyor' } = mark ?? {};
    const share = relation === 'iliskili_banka' ? RELATED_BANK_SHARE.value : ONE;
    return { code, label, relation, expenseEffect, ofPartner, share };
  };
};

/**
 * The share is left out because counted already includes it; balance keeps the full amount.
 */
interface Component extends Omit<NonNullable<ReturnType<ReturnType<typeof countingOf>>>, 'share'> {
  balance: Decimal;
  counted: Decimal;
  source: SourceRef;
}

/** Each account once, as it stands on one day. */
function componentsOf(
  accounts: readonly (Account & { balance: Decimal })[],
  marks: readonly RelatedPartyMark[],
): Component[] {
  const countAs = countingOf(marks);
  return accounts.flatMap(({ balance, ...account }) => {
    // Accounts with a zero or debit balance drop out here, so a claim on one partner never reduces
    // what is owed to another.
    const counting = balance.greaterThan(0) && countAs(account);
    if (!counting) return [];
    const { share, ...about } = counting;
    const counted = share.equals(ONE) ? balance : toMoney(balance.times(share));
    // The source carries the counted amount, not the balance, so that the sources of a figure add
    // up to its total.
    return { ...about, balance, counted, source: mizanRef(account, counted) };
  });
}

export interface RelatedDebt {
  /**
   * As they stood on the highest known day, which needn't be the period's last one.
   */
  components: readonly Component[];
  total: Decimal;
  /** On which it was the highest; none where only the period's last day is known. */
  day: string | null;
  /** What it may have come to on a day of which no ledger tells. */
  most: Decimal;
  /** How much of it was left on the period's last day. */
  lastDay: Decimal;
  /** A list of balances alone names accounts that stand at zero; what was owed on them during the year is unknown. */
  mayHaveBeenRepaid: boolean;
}

/** The highest sum of all that partners and marked accounts had lent on one day of the year. */
export function relatedDebtOf(
  lines: readonly ParsedMizanLine[],
  marks: readonly RelatedPartyMark[],
  year: YearLedger | null | undefined,
  earlier: readonly DayBalances[] = [],
): RelatedDebt {
  const countAs = countingOf(marks);
  // countAs serves as the filter because it returns null for accounts that don't matter. Earlier
  // closings go through the same steps and marks as the last day, which keeps their sums
  // comparable.
  const standing = (of: readonly ParsedMizanLine[]) =>
    componentsOf(
      of.filter(countAs).map((line) => ({ ...line, balance: creditNetOf(line) })),
      marks,
    );
  const lastDay = standing(lines);
  // Zero for an account that doesn't count, so one function tells both whether it belongs to the
  // debt and with what weight. The empty name would affect only the label, which isn't read here.
  const shareOf = (accountCode: string) => countAs({ accountCode, accountName: '' })?.share ?? ZERO;
  const told = toldAccounts(year, lines, (code) => shareOf(code).greaterThan(0));
  const { ledger } = told;
  // The turnover of receivables is what was lent to partners and came back.
  const untold = told.untold.filter((line) => !isReversed(line));
  // The shares weigh the balances while the day is sought: a day with 1,000 owed to a related bank
  // counts 500 and loses to a day with 600 owed to a partner.
  const highest = ledger && highestBalance(ledger, 'alacak', (code) => shareOf(code).toNumber());
  const onHighest = componentsOf(highest?.accounts ?? [], marks);
  // Whole days compete, so peaks of different accounts on different days are never added together.
  // With 200 on the last day, 350 in the ledger and 300 at an earlier closing, the ledger's day
  // wins. The last day comes first and only a greater sum replaces it, so on a tie day stays null.
  const { components, day } = [
    { components: onHighest, day: highest?.day ?? null },
    ...earlier.map((balances) => ({ components: standing(balances.lines), day: balances.day })),
  ].reduce(
    (most, other) => (totalOf(other.components).greaterThan(totalOf(most.components)) ? other : most),
    {
      components: lastDay,
      day: null as string | null,
    },
  );
  const tellsTurnovers = untold.length > 0 && hasTurnovers(lines);
  // For accounts that the ledger doesn't tell of, the credited total serves as a ceiling for what
  // was owed on them. A peak of 200 in the ledger and 150 credited elsewhere give a most of 350,
  // which may pass a limit that the total of 200 keeps.
  const turnover = tellsTurnovers
    ? sumOf(untold, ({ accountCode, creditTotal = ZERO }) => creditTotal.times(shareOf(accountCode)))
    : ZERO;
  const total = totalOf(components);
  return {
    components,
    total,
    day,
    most: Decimal.max(total, totalOf(onHighest).plus(turnover)),
    lastDay: totalOf(lastDay),
    mayHaveBeenRepaid: !tellsTurnovers && untold.some((line) => creditNetOf(line).isZero()),
  };
}

/** What was owed to affiliates and on the accounts that were marked, besides 331 and 431. */
export const ofMarks = ({ components }: RelatedDebt) => components.filter(({ ofPartner }) => !ofPartner);

function effectOf(components: readonly Component[], declared: Declared | null): ExpenseEffect {
  const expensed = [declared?.interest, declared?.fxLoss].some((amount) => amount?.greaterThan(0));
  if (expensed || components.some(({ expenseEffect }) => expenseEffect === 'var')) return 'var';
  // The length check matters because every() is true for an empty list: a debt known from the
  // return alone would otherwise pass as having no expense. One unknown among several "yok" also
  // leaves the effect unknown.
  return components.length && components.every(({ expenseEffect }) => expenseEffect === 'yok')
    ? 'yok'
    : 'bilinmiyor';
}

export const totalOf = (components: readonly Component[]) => sumOf(components, ({ counted }) => counted);
/**
 * The value can be given separately because a declared debt may be higher than the sum of the
 * components, which remain its sources.
 */
const figureOf = (components: readonly Component[], value = totalOf(components)) =>
  figure(
    value,
    components.map(({ source }) => source),
    { unit: 'para' },
  );

/** Thin capitalisation, KVK md. 12: debt to partners and those related to them against a multiple of equity. */
export function ortuluSermayeDegerlendir(input: ThinCapInput) {
  const { coefficient, periodEndEquity, declared = null, lines, marks = [] } = input;
  const equity = chooseEquity(input);
  const related = relatedDebtOf(lines, marks, input.partnerYear, input.earlierBalances);
  const { components, total } = related;
  const partners = components.filter(({ ofPartner }) => ofPartner);
  const marked = ofMarks(related);
  // The law looks at any day of the period, and the return knows the highest balance too.
  const debt = Decimal.max(total, declared?.maxDebt ?? ZERO);
  // Negative equity gives a limit of zero, not a negative one, so the excess can't become larger
  // than the debt itself.
  const limit = toMoney(Decimal.max(equity.value, ZERO).times(coefficient));
  // A debt equal to the limit is no excess.
  const excess = Decimal.max(debt.minus(limit), ZERO);
  const expenseEffect = effectOf(components, declared);
  // A highest debt stated in the return stands in for the missing ledger, so the doubts below
  // about days during the year no longer apply.
  const isDeclared = declared?.maxDebt?.greaterThan(0) ?? false;
  const wasRepaid = debt.isZero() && related.mayHaveBeenRepaid;
  const lacksBalances = lacksBalanceSheet(lines);
  // Doubt matters only while no excess is found. Once the known debt passes the limit, further
  // debt couldn't turn the result into a pass.
  const isDebtUnknown =
    excess.isZero() && !isDeclared && (lacksBalances || wasRepaid || related.most.greaterThan(limit));
  // Period-end equity includes this year's profit, which the opening equity didn't have. With
  // equity of 400, of which 300 is profit, the limit is 1,200 but falls to 300 without the profit,
  // so a debt of 400 leaves the result open. In other cases this equals limit and the next check
  // can't be true.
  const ownLimit =
    equity.basis === 'donem_sonu_tahmini' && excess.isZero() && !isDebtUnknown && !debt.isZero()
      ? toMoney(equityWithoutProfit(equity.value, lines).times(coefficient))
      : limit;
  const isOpeningUnknown = debt.greaterThan(ownLimit) && excess.isZero();
  const isUnknown = isDebtUnknown || isOpeningUnknown;
  // The most basic lack is named first: no balance sheet, then unknown opening equity, then
  // unknown debt during the year.
  const whyUnknown = lacksBalances
    ? NO_BALANCE_SHEET
    : isOpeningUnknown
      ? `İlişkili borç ${formatTRY(debt)}. Dönem başı özkaynak bilinmiyor: dönem sonu özkaynakla sınır ${formatTRY(limit)}, bu dönemin kârı çıkarılınca ${formatTRY(ownLimit)}. Sınır aşılmış olabilir.`
      : `İlişkili borç son gün ${formatTRY(debt)}; ${wasRepaid ? 'mizanda yalnız bakiyeler var, dönem içindeki borç' : 'hesapların alacak toplamına göre dönem içinde'} örtülü sermaye sınırını (${formatTRY(limit)}) aşmış olabilir. Bunu ortak, iştirak ve bağlı ortaklık borçları (331–333, 431–433) ile işaretli hesapların yıl başından dönem sonuna kadarki muavini gösterir.`;
  const withinLimit = debt.isZero() ? 'BORC_YOK' : 'KAPSAM_DISI';
  const outcome: ThinCapOutcome = isUnknown
    ? 'HESAPLANAMADI'
    : excess.isZero()
      ? withinLimit
      : OUTCOME_OF_EFFECT[expenseEffect];
  // The limit and the excess are derived from the equity, so they carry its estimate status and
  // note too.
  const byEquity = equity.isEstimate
    ? ({ unit: 'para', status: 'tahmini', note: equity.note } as const)
    : ({ unit: 'para' } as const);
  // A marked account may be gone from the trial balance and still appear in the ledger or at an
  // earlier closing. Such a mark has been counted and must not be reported as lacking an account.
  const strange = marksWithoutAccount(marks, lines).filter(
    (mark) => !components.some(({ code }) => covers(mark, code)),
  );
  const withoutAccount = strange.length
    ? ` Mizanda hesabı bulunmayan işaret: ${strange.map(({ accountCode, label }) => `${accountCode} ${label}`.trim()).join(', ')}; bu kişilere borç varsa hesaba katılmadı.`
    : '';
  // Lacking balances alone isn't enough: if a declared debt exceeds the limit, the outcome is
  // known and its figures are shown.
  const isOnNoPaper = isUnknown && lacksBalances;
  const known = (amount: Figure): Figure => (isOnNoPaper ? UNKNOWN_BALANCE : amount);
  // Explains the sum from the books. Where the return's higher debt replaces it, a separate detail
  // line says so.
  const debtText = `İlişkili borç = ortaklara borçlar (331, 431${partners.some((one) => isUnder(one.code, REVERSED_ACCOUNTS)) ? ', alacak bakiyeli 131 ve 231' : ''}) ${formatTRY(totalOf(partners))} + iştiraklere ve bağlı ortaklıklara borçlar (332, 333, 432, 433) ile işaretli hesaplar ${formatTRY(totalOf(marked))} = ${formatTRY(total)}`;
  // OPENING_UNKNOWN has to be spread after the outcome's entry to replace its label and action.
  return {
    ...OUTCOMES[outcome],
    ...(isOpeningUnknown && OPENING_UNKNOWN),
    expenseEffect,
    components,
    periodEndEquity,
    amounts: { debt, limit, excess, equity: equity.value, lastDay: related.lastDay },
    outcome,
    equityBasis: equity.basis,
    equity: known(figure(equity.value, equity.sources, byEquity)),
    limit: known(figure(limit, [], byEquity)),
    partnerDebt: known(figureOf(partners)),
    markedDebt: known(figureOf(marked)),
    relatedDebt: known(figureOf(components, debt)),
    excess: known(figure(excess, [], byEquity)),
    resultText:
      (isUnknown ? whyUnknown : resultTextOf(debt, limit, excess, marks.length > strange.length)) +
      withoutAccount,
    detailLines: isOnNoPaper
      ? []
      : [
          equity.note,
          equity.value.greaterThan(0)
            ? `Sınır = özkaynak ${formatTRY(equity.value)} × ${formatRatio(coefficient)} = ${formatTRY(limit)}`
            : `Özkaynak ${formatTRY(equity.value)} pozitif olmadığı için sınır sıfırdır.`,
          related.day
            ? `${debtText}; yılın bilinen en yüksek günü ${formatDateTR(related.day)} (son gün ${formatTRY(related.lastDay)}).`
            : debtText,
          ...(debt.equals(total)
            ? []
            : [
                `Beyannamedeki dönem içi en yüksek borç (${formatTRY(debt)}) daha büyük olduğu için o esas alındı.`,
              ]),
          `Aşan kısım = ${formatTRY(excess)}`,
        ],
  };
}

/**
 * marked is true once at least one mark has found its account; otherwise the text claims nothing
 * about marked persons.
 */
function resultTextOf(debt: Decimal, limit: Decimal, excess: Decimal, marked: boolean): string {
  if (debt.isZero())
    return marked ? 'Ortaklara ve işaretli ilişkili kişilere borç görünmüyor.' : 'Ortaklara borç görünmüyor.';
  const compared = `İlişkili borç ${formatTRY(debt)}, örtülü sermaye sınırı ${formatTRY(limit)}`;
  return excess.isZero()
    ? `${compared}: sınır aşılmıyor.`
    : `${compared}: aşan ${formatTRY(excess)} örtülü sermaye sayılır.`;
}

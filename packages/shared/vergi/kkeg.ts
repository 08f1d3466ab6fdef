import { namesKkeg } from '../analiz/accounts/kkeg-name.ts';
import { lowersNoProfit } from '../analiz/defter/fines.ts';
import type { ParsedMizanLine } from '../analiz/tablolar/lines/parsed-mizan.ts';
import { debitNetOf } from '../analiz/tablolar/lines/sums.ts';
import { Decimal, ZERO } from '../money/decimal.ts';
import { foldChars } from '../text/folding.ts';
import { type CostLine, costsBeforeClosing, reflectsCosts } from './closed-costs.ts';

/** Most offices keep it there. */
const USUAL = '950';
/** The chart leaves the memo accounts free: research, exemptions and losses may stand there, too. */
const RELIEF =
  /\bar\W?ge\b|tasarim|indirim|indirilecek|istisna|tesvik|yatirim|(?:gecmis|onceki|eski|devreden).*zarar/;
/** So may guarantees, leasing and what belongs to others. */
const HELD =
  /teminat|mektup|ipote|\brehi?n|kefalet|konsinye|emanet|akreditif|taahhut|leasing|kiralama|kiralanan|kiralik|sozlesme|\b(?:cek|senet)(?:ler)?i?\b|\b(?:mal|arac|tasit|demirbas)lar$/;
/** What they cost, as a rented passenger car, is something else. */
const COST = /gider|kisit|binek|amortisman|karsili|reeskont|faiz|ceza|zamm/;

const isSomethingElse = (name: string): boolean => RELIEF.test(name) || (HELD.test(name) && !COST.test(name));

const COSTS = /^(?:7|6[23568])/;

/**
 * "Kıdem Tazminatı Karşılık Gideri": what the staff may be owed one day is deducted once it is paid, as "Kullanılmayan İzin
 * Karşılığı Ücretler" are to who leaves.
 */
export const isStaffProvision = (accountName: string): boolean =>
  /\b(?:kid|ihbar|izin).*\bkars(?!\w* (?:\w+ )?(?:ode|ucret|bedel))/.test(foldChars(accountName));

/**
 * "Bağış ve Yardımlar", unlike what the staff is given. They lower no profit: the return takes off what the law allows (KVK
 * md. 10, GVK md. 89).
 */
export const isDonation = (name: string): boolean =>
  /\bbagis(?!ik)|^\W*yardim(?:lar)?(?: gider\w*)?\W*$/.test(foldChars(name));

/** "681 Önceki Dönem Gider ve Zararları" */
const EARLIER_COSTS = '681';
/** "Önceki Yıl Elektrik Giderleri", "Geçmiş Dön. Gid." */
const OF_EARLIER_YEAR =
  /\b(?:onceki|onc\.?|gecmis|gecen|evvelki|eski) ?(?:hesap )?(?:donem|don\b|yil|sene)\w*\W+(?:\w+\W+){0,3}?(?:gider|gid\b|masraf|harcama|zarar|fatura)/;
/** What was paid ahead for this year, and what a discount of notes gives back (VUK md. 281). */
const OF_THIS_YEAR = /\bdevr|\bdevir|aktar|\bpesin|reeskont/;

/**
 * Whether an account of costs holds those of earlier years: they lower the profit of their own year, by its corrected return
 * (KVK md. 6, GVK md. 38).
 */
export function isOfEarlierYear(accountCode: string, accountName: string): boolean {
  const name = foldChars(accountName);
  const isEarlier =
    accountCode.startsWith(EARLIER_COSTS) || (COSTS.test(accountCode) && OF_EARLIER_YEAR.test(name));
  return isEarlier && !OF_THIS_YEAR.test(name);
}

/** "Kurumlar Vergisi", "2026 Geçici Vergi Giderleri"; neither a fee for its return nor what was withheld from others. */
const OWN_TAX =
  /^\W*(?:(?:odenen|\d+|yili|donemi?)\W+)*(?:kurumlar|gecici|gecici kurumlar|kurum gecici) vergi(?:si|ler|leri)?(?: (?:gider|karsili)\w*)*\W*$/;

/** Interest on a company's own capital, or on thin one, and hidden profits (KVK md. 11/1-a, b and c). */
const OF_OWNERS = /\b(?:ortulu (?:kazanc|sermaye)|oz ?(?:sermaye|kaynak)\w* (?:\w+ )?faiz)/;

/**
 * Whether an account of costs is named for what may not be deducted, as many keep one beside 689, or for what lowers no
 * profit: what went to the owners, the corporate tax itself, fines and late interest that are paid to the state (KVK md. 11/1-d), the tax on
 * communication, provisions for the staff, and what belongs to earlier years.
 */
export const isNamedKkeg = (accountCode: string, accountName: string): boolean =>
  (/^[67]/.test(accountCode) && namesKkeg(accountName)) ||
  (COSTS.test(accountCode) &&
    (lowersNoProfit(accountName) ||
      isStaffProvision(accountName) ||
      isOfEarlierYear(accountCode, accountName) ||
      [OWN_TAX, OF_OWNERS].some((words) => words.test(foldChars(accountName)))));

/** Whether a memo account holds what may not be deducted. */
export const isMemoKkeg = (accountCode: string, accountName: string): boolean =>
  accountCode.startsWith('9') &&
  (namesKkeg(accountName) || (accountCode.startsWith(USUAL) && !isSomethingElse(foldChars(accountName))));

/** Class 63 repeats what class 7 has reflected, and 66 the financing costs of 78. */
const reflectedOnce = <Line>(costs: readonly Line[], codeOf: (line: Line) => string): readonly Line[] => {
  const holds = (account: string) => costs.some((line) => codeOf(line).startsWith(account));
  const repeated = [...(holds('7') ? ['63'] : []), ...(holds('78') ? ['66'] : [])];
  return costs.filter((line) => !repeated.some((account) => codeOf(line).startsWith(account)));
};

/** "689 Diğer Olağandışı Gider ve Zararlar": most companies book there what may not be deducted. */
export const KKEG_ACCOUNT = '689';
/** There, too, stands what a machine or a car was sold for less than its books, which may be deducted. */
const SOLD_AT_LOSS = /\b(?:satis|cikis|elden cikar|hurda)\w*.*\bzarar|\bzararina satis/;
/** So may what a disaster or decay took (VUK md. 278 and 317); what is given after one, or taxed for it, is no loss. */
const DESTROYED =
  /^(?!.*(?:bagis|yardim|deste[kg]|vergi|\bmtv|ceza|faiz)).*\b(?:yangin|yanan|deprem|sel\b|su bas|firtina|heyelan|dolu\b|afet|bozul|curu|imha|zayi)/;
const mayBeDeducted = (name: string) => [SOLD_AT_LOSS, DESTROYED].some((loss) => loss.test(name));
const MAIN_CODE = 3;

interface KkegLine extends CostLine {
  name: string;
}

/** "654 Karşılık Giderleri" */
const PROVIDED = '654';
/** What doubtful receivables, stocks and shares may lose. */
const WRITTEN_DOWN = ['119', '129', '139', '158', '199', '229', '239', '241', '244', '247', '249', '298'];
/** Some write doubtful receivables off without a provision. */
const DOUBTFUL = ['128', '138'];
export const OWED_ONE_DAY = ['372', '373', '379', '472', '479'];
/** The accounts that tell what a provision is for where that of its cost doesn't. */
export const PROVISION_ACCOUNTS: readonly string[] = [...WRITTEN_DOWN, ...DOUBTFUL, ...OWED_ONE_DAY];
const FOR_ASSETS = /alaca|supheli|degersiz|stok|menkul|deger dus|istirak/;

const sumOf = (amounts: readonly Decimal[]) => amounts.reduce((sum, amount) => sum.plus(amount), ZERO);

/**
 * What 654 holds beyond all that assets were written down by is provided for debts, which lower no taxable profit before
 * they are owed (VUK md. 288 and 323). Turnovers may begin with last year's provisions, so it is rather too little. The
 * provisions for the staff that accounts are named for stand among the same debts.
 */
function providedForDebts(accounts: readonly KkegLine[], namedForStaff: Decimal): Map<KkegLine, Decimal> {
  const costs = accounts.filter(({ code, name }) => code.startsWith(PROVIDED) && !isNamedKkeg(code, name));
  const costOf = costsBeforeClosing(accounts, costs);
  const unnamed = costs.filter(({ name }) => !FOR_ASSETS.test(foldChars(name)));
  const provided = sumOf(unnamed.map(costOf));
  const creditedOn = (owners: readonly string[]) =>
    accounts
      .filter(({ code }) => owners.some((owner) => code.startsWith(owner)))
      .map(({ net, credit = ZERO }) => Decimal.max(credit, net.neg()));
  const isAllOn = (credited: readonly Decimal[]) =>
    [...credited, sumOf(credited)].some((amount) => amount.equals(provided));
  const debts = creditedOn(OWED_ONE_DAY);
  const namedForAssets = sumOf(costs.map(costOf)).minus(provided);
  const assets = creditedOn(WRITTEN_DOWN);
  const onAssets = Decimal.max(sumOf(assets).minus(namedForAssets), ZERO);
  const forDebts = isAllOn(debts) && !isAllOn(assets) ? provided : provided.minus(onAssets);
  const isOwed = forDebts.lte(sumOf(debts).minus(namedForStaff)) && !isAllOn(creditedOn(DOUBTFUL));
  let left = isOwed ? forDebts : ZERO;
  return new Map(
    unnamed.map((line) => {
      const share = Decimal.max(Decimal.min(costOf(line), left), ZERO);
      left = left.minus(share);
      return [line, share];
    }),
  );
}

/**
 * What may not be deducted: that of all accounts of costs together, and what each memo account repeats of it. The other memo
 * account of each pair only evens it out.
 */
export function notDeductibleGroups<Line>(
  lines: readonly Line[],
  read: (line: Line) => KkegLine,
): { lines: { line: Line; cost: Decimal }[]; total: Decimal }[] {
  const isCost = ({ code, name }: KkegLine) =>
    code.startsWith(KKEG_ACCOUNT) || (isNamedKkeg(code, name) && !reflectsCosts(code));
  const accounts = lines.map(read);
  const before = costsBeforeClosing(accounts, accounts.filter(isCost));
  const costOf = (line: Line) => before(read(line));
  const codeOf = (line: Line) => read(line).code;
  const isOwn = (line: Line) => codeOf(line).startsWith(KKEG_ACCOUNT);
  const named = (is: typeof isMemoKkeg) =>
    lines.filter((line) => {
      const { code, name } = read(line);
      return !isOwn(line) && is(code, name);
    });
  const costs = reflectedOnce(
    named(isNamedKkeg).filter((line) => !reflectsCosts(codeOf(line)) && !costOf(line).isZero()),
    codeOf,
  );
  const memos = Map.groupBy(named(isMemoKkeg), (line) => codeOf(line).slice(0, MAIN_CODE));
  const own = lines.filter((line) => {
    const { name } = read(line);
    return isOwn(line) && (namesKkeg(name) || !mayBeDeducted(foldChars(name)));
  });
  const forStaff = costs.filter((line) => isStaffProvision(read(line).name));
  const forDebts = providedForDebts(accounts, sumOf(forStaff.map(costOf)));
  const provided = lines.flatMap((line, index) => {
    const cost = forDebts.get(accounts[index] as KkegLine);
    return cost?.gt(0) ? { line, cost } : [];
  });
  const [booked = [], ...repeated] = [[...own, ...costs], ...memos.values()].map((of) =>
    of.map((line) => ({ line, cost: costOf(line) })),
  );
  return [[...booked, ...provided], ...repeated]
    .map((of) => ({ lines: of, total: sumOf(of.map(({ cost }) => cost)) }))
    .filter(({ total }) => total.gt(0));
}

/** What a trial balance itself tells as not deductible. */
export const notDeductibleOf = (leaves: readonly ParsedMizanLine[]): Decimal =>
  Decimal.max(
    ZERO,
    ...notDeductibleGroups(leaves, (line) => ({
      code: line.accountCode.trim(),
      name: line.accountName,
      net: debitNetOf(line),
      debit: line.debitTotal,
      credit: line.creditTotal,
    })).map(({ total }) => total),
  );

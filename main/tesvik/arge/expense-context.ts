/*
 * Loads a company's expenses together with all that decides whether and how far each can be
 * deducted: the project's path on that day, its centre's certificate, orders, grants, copies of
 * the paper and technopark exemptions. What holds for the whole company is read once into
 * `CompanyRights`; `readExpenses` then works through the rows in batches and `expenseOf` merges
 * both. Loading is done in generators that yield between queries, so a caller can do other work in
 * between. `rightsOf` also serves `standingOfProjects`, which asks about a project and a day
 * without an expense.
 */
import { atOnce, type Steps } from '#shared/data/steps.ts';
import { holdsOn } from '#shared/dates/span.ts';
import { besideZone, type ExpenseInput, type GrantLine, sharedOut } from '#shared/tesvik/arge/base.ts';
import { certificateOn } from '#shared/tesvik/arge/certificate.ts';
import { ownOrderShare } from '#shared/tesvik/arge/order.ts';
import { endedInCenter, supportedOn } from '#shared/tesvik/arge/supported-project.ts';
import { PARTNER_ROLES } from '#shared/tesvik/destek/projects.ts';
import { APPROVED_DECISIONS } from '#shared/tesvik/destek/support-records.ts';
import { exemptSpan, wageSpan } from '#shared/tesvik/teknokent/window.ts';
import type { Db } from '../../db/connection.ts';
import {
  type ArgeExpenseFilter,
  type ArgeExpenseRow,
  type GrantLeftBehind,
  listArgeExpenses,
  listCapitalizedSince,
  listGrantLines,
  listGrantsLeftBehind,
} from '../../db/stores/tesvik/arge/expenses.ts';
import {
  type ArgeLinkRow,
  type ArgeOrderRow,
  listArgeIndLinks,
  listArgeIndOrders,
  listResearchProjects,
  type ResearchProject,
} from '../../db/stores/tesvik/arge/records.ts';
import { type DestekPartyRow, listDestekParties } from '../../db/stores/tesvik/destek/projects.ts';
import { listExemptCosts } from '../../db/stores/tesvik/teknokent/lines.ts';
import { zoneReader } from '../../db/stores/tesvik/teknokent/records.ts';
import { entryDays } from '../destek/entry-days.ts';
import { invoiceCopies, paperKey, zoneShares } from '../uses.ts';
import { certificateFiles } from './certificates.ts';

export interface EffectLine extends GrantLine {
  effectRowId: string | null;
  effectRowVersion: number | null;
}

export interface ArgeExpense extends ExpenseInput {
  projectId: string;
  /** The project runs in an R&D or design centre. */
  ofCenter: boolean;
  isStaff: boolean;
  grants: readonly EffectLine[];
}

type GrantRow = ReturnType<typeof listGrantLines>[number];

/**
 * The database holds the flag as a number, so it is compared with 1. A decision that isn't among
 * the approved ones counts as an application, and a grant without a recorded effect is marked as
 * still to be verified.
 */
const effectLine = ({ expenseId: _, decision, effect, isPutAwayRunning, ...line }: GrantRow): EffectLine => ({
  ...line,
  isPutAwayRunning: isPutAwayRunning === 1,
  supportState: APPROVED_DECISIONS.includes(decision) ? 'kesin' : 'basvuru',
  effect: effect ?? 'dogrulanmali',
});

/**
 * Every path but `destekli_proje` counts as one through a centre.
 */
export const isOfCenter = ({ beneficiaryPath }: Pick<ArgeLinkRow, 'beneficiaryPath'>): boolean =>
  beneficiaryPath !== 'destekli_proje';

type Right = ExpenseInput['right'];

/** What a project's link, centre and orders mean for each of its expenses. */
interface ProjectRights {
  /**
   * The link that held on that day, which may carry the centre and path of a former one.
   */
  linkOn(day: string): ArgeLinkRow;
  rightOn(expense: Pick<ArgeExpenseRow, 'expenseDate' | 'deductionReason'>): Right;
  /**
   * Null for a project that isn't run to order.
   */
  orderShare: ExpenseInput['orderShare'];
}

function expenseOf(
  row: ArgeExpenseRow,
  rights: ProjectRights | undefined,
  {
    grants,
    spender,
    copies,
    overshared,
    isInZone,
    zoneRight,
    followsCapitalized,
    grantLeftBehind,
  }: Pick<
    ExpenseInput,
    'spender' | 'copies' | 'overshared' | 'isInZone' | 'followsCapitalized' | 'grantLeftBehind'
  > & {
    grants: readonly GrantRow[];
    /**
     * If set, it goes before the right that the project itself gives.
     */
    zoneRight: ExpenseInput['right'];
  },
): ArgeExpense {
  // `partyId` is left out because `spender` already says what it means for the deduction.
  const { kind, partyId: _, description, documentNo, deductionBasis, grantEligibility, ...fields } = row;
  // Taken for the day of the expense, so `activityKind` and `ofCenter` follow the former path
  // where that one still applies.
  const link = rights?.linkOn(row.expenseDate);
  return {
    ...fields,
    label: documentNo ? `${description} (${documentNo})` : description,
    activityKind: link?.activityKind ?? null,
    ofCenter: link !== undefined && isOfCenter(link),
    isStaff: kind === 'personel',
    accountingKind: kind === 'varlik' ? 'varlik' : 'gider',
    deductionBasis: deductionBasis ?? 'belirsiz',
    grantEligibility: grantEligibility ?? 'belirsiz',
    grants: grants.map(effectLine),
    right: zoneRight ?? rights?.rightOn(fields) ?? null,
    orderShare: rights?.orderShare ?? null,
    spender,
    copies,
    overshared,
    isInZone,
    followsCapitalized,
    grantLeftBehind,
  };
}

type Paper = Pick<ArgeExpenseRow, 'documentNo'>;
/** Two people's wages are often paid on one day, and alike: their numbers tell papers apart. */
const mayBeSamePaper = (one: Paper, other: Paper) =>
  !one.documentNo || !other.documentNo || paperKey(one.documentNo) === paperKey(other.documentNo);

/**
 * Read once per company and shared by all batches, so no batch repeats these queries.
 */
interface CompanyRights {
  rights: ReadonlyMap<string, ProjectRights>;
  capitalizedSince: ReadonlyMap<string, string>;
  spenderOf: ReturnType<typeof spendersOf>;
  registrationOf: ReturnType<typeof zoneReader>;
  zoneShareOf: ReturnType<typeof zoneShares>;
  leftBehind: ReadonlyMap<string, readonly GrantLeftBehind[]>;
}

/**
 * The key under which grants left behind are matched with expenses, such as "2025-03-10 30000";
 * both sides must build it here. Day and amount alone aren't proof, so `mayBeSamePaper` then
 * compares document numbers, and a number missing on either side doesn't rule a match out.
 */
const dayAndAmount = ({ expenseDate, amountMinor }: Pick<ArgeExpenseRow, 'expenseDate' | 'amountMinor'>) =>
  `${expenseDate} ${amountMinor}`;

const companyRights = (db: Db, companyId: string): CompanyRights => ({
  rights: rightsOf(db, companyId),
  capitalizedSince: listCapitalizedSince(db, companyId),
  spenderOf: spendersOf(db, companyId),
  registrationOf: zoneReader(db, { companyIds: [companyId] }),
  zoneShareOf: zoneShares(db, companyId),
  leftBehind: Map.groupBy(
    listGrantsLeftBehind(db, companyId).filter(({ amountMinor }) => amountMinor),
    dayAndAmount,
  ),
});

/** A single day may hold thousands of expenses. */
function* readExpenses(
  db: Db,
  { rights, capitalizedSince, spenderOf, registrationOf, zoneShareOf, leftBehind }: CompanyRights,
  filter: ArgeExpenseFilter,
): Steps<ArgeExpense[]> {
  const rows = listArgeExpenses(db, filter);
  if (!rows.length) return [];
  yield;
  const ids = rows.map(({ id }) => id);
  const grants = Map.groupBy(listGrantLines(db, filter.companyId, ids), ({ expenseId }) => expenseId);
  yield;
  // Exempt costs are looked up just for expenses whose project has a registration on their day.
  const inZone = rows.filter(({ projectId, expenseDate }) => registrationOf(projectId, expenseDate));
  const exemptCosts = listExemptCosts(
    db,
    inZone.map(({ id }) => id),
  );
  const zoneRightOf = zoneRights(registrationOf, exemptCosts);
  const days = [...new Set(rows.map(({ expenseDate }) => expenseDate))];
  const copiesOf = invoiceCopies(db, 'harcama', [filter.companyId], { days });
  // Holds this batch only; a copy that isn't among its rows is undefined to `sharedOut`.
  const known = new Map(rows.map((row) => [row.id, row]));
  yield;
  // A project that was never capitalised gets '9999', which sorts after any ISO day, so
  // `followsCapitalized` is false. Capitalised on 2025-06-30, an expense of 2025-07-01 follows it,
  // but one of the same day doesn't.
  return rows.map((row) =>
    expenseOf(row, rights.get(row.projectId), {
      grants: grants.get(row.id) ?? [],
      spender: spenderOf(row),
      ...besideZone(
        row,
        sharedOut(row, copiesOf(row.id), (id) => known.get(id)),
        zoneShareOf(row),
      ),
      zoneRight: zoneRightOf(row, rights.has(row.projectId)),
      grantLeftBehind: leftBehind.get(dayAndAmount(row))?.find((grant) => mayBeSamePaper(grant, row)),
      followsCapitalized: (capitalizedSince.get(row.projectId) ?? '9999') < row.expenseDate,
    }),
  );
}

const IN_ZONE_TOO =
  'gider, teknokent istisnasının giderleri arasında da var; aynı gider iki haktan yararlanamaz (5746 sayılı Kanun md. 4/5). İndirime esas değilse sınıfında, istisnalı faaliyetin değilse teknokent atfında bunu yazın.';

/**
 * What a technopark's project spends there belongs to its exemption, unless somebody has chosen the deduction for it. Of a
 * project that has a research path, too, it does once it is counted there.
 */
function zoneRights(
  registrationOf: CompanyRights['registrationOf'],
  exemptCosts: ReadonlySet<string>,
): (
  expense: Pick<ArgeExpenseRow, 'id' | 'projectId' | 'expenseDate' | 'deductionBasis'>,
  hasPath: boolean,
) => ExpenseInput['right'] {
  // Null means that the zone has no say and the project's own right applies. An expense chosen for
  // the deduction is only put in doubt, and only if it is also an exempt cost within the exempt
  // span. Any other one is refused within the wage span, if its project has no research path or
  // the expense is among the exempt costs.
  return ({ id, projectId, expenseDate, deductionBasis }, hasPath) => {
    const registration = registrationOf(projectId, expenseDate);
    if (deductionBasis === 'esas')
      return registration && exemptCosts.has(id) && holdsOn(exemptSpan(registration), expenseDate)
        ? { state: 'belirsiz', reason: IN_ZONE_TOO }
        : null;
    return registration && holdsOn(wageSpan(registration), expenseDate) && (!hasPath || exemptCosts.has(id))
      ? { state: 'iptal', reason: 'Teknokent projelerinin giderleri kazanç istisnasına aittir.' }
      : null;
  };
}

/** Partners bear their own spending; whomever else an expense names, the company has paid him. */
function spendersOf(
  db: Db,
  companyId: string,
): (expense: Pick<ArgeExpenseRow, 'projectId' | 'partyId'>) => ExpenseInput['spender'] {
  // Parties are read in every status, so an expense naming an archived partner is still
  // recognised, but only an active own party marks a project.
  const parties = listDestekParties(db, { companyIds: [companyId] });
  const known = new Map(parties.map((party) => [party.id, party]));
  const marked = new Set(
    parties.flatMap(({ isOwn, status, projectId }) => (isOwn && status === 'aktif' ? projectId : [])),
  );
  return ({ projectId, partyId }) => {
    const party = partyId && known.get(partyId);
    // No party, the company itself, or a party that isn't a partner: the company has paid.
    if (!party || party.isOwn || !PARTNER_ROLES.includes(party.role)) return 'sirket';
    // Unless the project's records say which party the company is, a partner's expense can't be
    // told from its own and stays undecided.
    return marked.has(projectId) ? 'ortak' : 'belirsiz';
  };
}

/**
 * The company is the orderer if one of its own parties is named as such, or if it has the
 * orderer's role and isn't the one performing this order.
 */
const isOrderedBy = ({ ordererPartyId, performerPartyId }: ArgeOrderRow, own: readonly DestekPartyRow[]) =>
  own.some(({ id, role }) => id === ordererPartyId || (role === 'siparis_veren' && id !== performerPartyId));

/** What the company may deduct of its ordered projects; a project that isn't in it runs for the company itself. */
export function orderShares(
  db: Db,
  companyId: string,
  links: readonly ArgeLinkRow[],
): ReadonlyMap<string, NonNullable<ExpenseInput['orderShare']>> {
  const active = { companyIds: [companyId], statuses: ['aktif'] as const };
  const orders = Map.groupBy(listArgeIndOrders(db, active), ({ projectId }) => projectId);
  // A link marked as order-based counts even without an active order; its share is then worked out
  // from an empty list.
  const ordered = links.filter(({ orderBased, projectId }) => orderBased || orders.has(projectId));
  if (!ordered.length) return new Map();
  const own = Map.groupBy(
    listDestekParties(db, active).filter(({ isOwn }) => isOwn),
    ({ projectId }) => projectId,
  );
  return new Map(
    ordered.map(({ projectId }) => [
      projectId,
      ownOrderShare(
        (orders.get(projectId) ?? []).map((order) => ({
          ...order,
          isOrderer: isOrderedBy(order, own.get(projectId) ?? []),
        })),
      ),
    ]),
  );
}

type RightOf = (
  link: ResearchProject,
  expense: Pick<ArgeExpenseRow, 'expenseDate' | 'deductionReason'>,
) => Right;

/** Before its centre was certified, a project's days are carried as they were when it came there: its former links tell. */
function linkReader(
  db: Db,
  companyId: string,
): { linkOn(link: ResearchProject, day: string): ResearchProject; rightOf: RightOf } {
  const files = new Map(certificateFiles(db, companyId).map((file) => [file.id, file]));
  const former = Map.groupBy(
    listArgeIndLinks(db, { companyIds: [companyId], statuses: ['arsiv'] }),
    ({ projectId }) => projectId,
  );
  // The checks run from the strongest to the weakest: the supported path, a certificate that isn't
  // valid, a project that has ended in its centre, and last a doubt about staff. A centre that
  // isn't found gives null. The shortage is asked for last because it may have to read a quarter's
  // staff.
  const rightOf: RightOf = (link, { expenseDate: day, deductionReason }) => {
    if (!isOfCenter(link)) return supportedOn(link, day);
    const file = files.get(link.centerId ?? '');
    const certified = file ? certificateOn(file, day) : null;
    if (certified && certified.state !== 'gecerli') return certified;
    // An expense with a deduction reason of its own isn't held up by the project's end.
    const reason = deductionReason ? null : endedInCenter(link, day);
    if (reason) return { state: 'belirsiz', reason };
    return certified && { ...certified, doubt: file?.shortageOn?.(day) };
  };
  return {
    rightOf,
    // For a centre certified on 2025-07-01, an expense of 2025-03-10 looks through the project's
    // archived links and takes the first whose right was valid that day. If none was, the present
    // link stands. It calls `rightOf` directly, which never calls back here, so the search can't
    // loop.
    linkOn(link, day) {
      const file = isOfCenter(link) ? files.get(link.centerId ?? '') : undefined;
      // Early days count only while the certificate leaves them undecided; if it gives any other
      // state, the present link is kept.
      const isEarly =
        file?.certificateDate && day < file.certificateDate && certificateOn(file, day).state === 'belirsiz';
      const before = isEarly ? (former.get(link.projectId) ?? []) : [];
      return (
        before
          .map(({ centerId, beneficiaryPath, activityKind }) => ({
            ...link,
            centerId,
            beneficiaryPath,
            activityKind,
          }))
          .find((one) => rightOf(one, { expenseDate: day, deductionReason: null })?.state === 'gecerli') ??
        link
      );
    },
  };
}

function rightsOf(db: Db, companyId: string): ReadonlyMap<string, ProjectRights> {
  const links = listResearchProjects(db, companyId);
  const { linkOn, rightOf } = linkReader(db, companyId);
  // Shares are worked out for all projects together, so orders and parties are each read at most
  // once.
  const shares = orderShares(db, companyId, links);
  return new Map(
    links.map((link) => [
      link.projectId,
      {
        linkOn: (day) => linkOn(link, day),
        // The link of the day has to be found first, as its path decides which rules `rightOf`
        // applies.
        rightOn: (expense) => rightOf(linkOn(link, expense.expenseDate), expense),
        orderShare: shares.get(link.projectId) ?? null,
      },
    ]),
  );
}

/** How a research project stands on a day: in its centre, or with whoever supports it; none where the records don't tell. */
export function standingOfProjects(db: Db, companyId: string) {
  // Rights are read here once, so keep the returned function when asking about many projects or
  // days. A project without a research link gives null.
  const rights = rightsOf(db, companyId);
  return (projectId: string, day: string): ExpenseInput['right'] =>
    rights.get(projectId)?.rightOn({ expenseDate: day, deductionReason: null }) ?? null;
}

/** The company's expenses of some days with their classes and grants, the latest first. */
export function* loadExpenseContext(
  db: Db,
  companyId: string,
  range: { from: string; to: string },
): Steps<ArgeExpense[]> {
  const rights = companyRights(db, companyId);
  yield;
  const expenses: ArgeExpense[] = [];
  // `entryDays` splits the range, so each batch stays of a bearable size; the order of the result
  // follows from the order of these parts.
  for (const days of entryDays(db, companyId, range)) {
    expenses.push(...(yield* readExpenses(db, rights, { companyId, ...days })));
    yield;
  }
  return expenses;
}

/** All expenses of which a grant takes a share, of any year. */
export function loadGrantedExpenses(db: Db, companyId: string, projectId?: string): ArgeExpense[] {
  // Only the ids are distinct expenses, as one may have several grant lines. `projectId` narrows
  // the expenses, not this query, and without any grant line the company's rights aren't read at
  // all. `atOnce` runs the steps through, so the caller gets a plain array.
  const ids = [...new Set(listGrantLines(db, companyId).map(({ expenseId }) => expenseId))];
  return ids.length
    ? atOnce(readExpenses(db, companyRights(db, companyId), { companyId, projectId, ids }))
    : [];
}

// What the files at TÜBİTAK and KOSGEB have granted of a support, and for the expenses of which days.
import { and, eq, gt, isNull, lte, ne, sql } from 'drizzle-orm';
import { meets, monthSpan, type Span } from '#shared/dates/span.ts';
import type { GrantedPart } from '#shared/tesvik/arge/base-gaps.ts';
import { EXCLUDED_DECISIONS } from '#shared/tesvik/destek/support-records.ts';
import { advanceBalanceMinor, refundedMinor } from '#shared/tesvik/dosya/payments.ts';
import { isOpenLine } from '#shared/tesvik/kosgeb/cash.ts';
import { KOS_APPROVED_STAGES, KOS_GRANT_KINDS, KOS_WITHDRAWN_STATES } from '#shared/tesvik/kosgeb/codes.ts';
import { returnedOf, supportOfLine } from '#shared/tesvik/kosgeb/support-amount.ts';
import {
  isOpenClaim,
  TKD_ENDED_STAGES,
  TKD_FAILED_STAGES,
  type TkdStage,
} from '#shared/tesvik/tubitak/codes.ts';
import { brings } from '#shared/tesvik/tubitak/support-amount.ts';
import type { Db } from '../../../connection.ts';
import {
  argeIndExpenseClasses,
  destekAllocations,
  destekExpenses,
  destekSupports,
  kosFiles,
  kosSupportLines,
  tkdClaimLines,
  tkdClaims,
  tkdFiles,
  tkdPeriods,
} from '../../../schema/index.ts';
import { inList, within } from '../../conditions.ts';
import { notOfPartner } from '../destek/projects.ts';
import { listKosFiles, listKosSupportLines } from '../kosgeb/records.ts';
import { listTkdFiles, listTkdPayments, type TkdPaymentRow } from '../tubitak/records.ts';
import { entersDeduction } from '../uses.ts';

export interface Granted extends GrantedPart {
  supportId: string;
}

interface DatedClaim {
  fileId: string;
  supportId: string | null;
  projectId: string;
  stage: TkdStage;
  grantedMinor: number | null;
  /** The institution has answered, or the claim names the expenses that it asks for. */
  isSettled: boolean;
  /** Of its report period. */
  periodEnd: string | null;
  spans: readonly Span[];
}

/** TÜBİTAK's claims and their days; one that names neither expenses nor a period was for something before it. */
function listDatedClaims(db: Db, companyId: string): DatedClaim[] {
  const claims = db
    .select({
      id: tkdClaims.id,
      fileId: tkdFiles.id,
      supportId: tkdFiles.supportId,
      projectId: tkdFiles.projectId,
      stage: tkdFiles.stage,
      claimStatus: tkdClaims.claimStatus,
      grantedMinor: tkdClaims.entitledMinor,
      from: tkdPeriods.startOn,
      to: tkdPeriods.endOn,
      requestedOn: tkdClaims.requestedOn,
      decisionOn: tkdClaims.decisionOn,
    })
    .from(tkdClaims)
    .innerJoin(tkdFiles, and(eq(tkdFiles.id, tkdClaims.fileId), eq(tkdFiles.status, 'aktif')))
    .leftJoin(tkdPeriods, and(eq(tkdPeriods.id, tkdClaims.periodId), eq(tkdPeriods.status, 'aktif')))
    .where(and(eq(tkdClaims.companyId, companyId), eq(tkdClaims.status, 'aktif')))
    .all();
  if (!claims.length) return [];
  const lines = db
    .select({
      claimId: tkdClaimLines.claimId,
      day: destekExpenses.expenseDate,
      month: tkdClaimLines.expensePeriod,
    })
    .from(tkdClaimLines)
    .leftJoin(destekExpenses, eq(destekExpenses.id, tkdClaimLines.expenseId))
    .where(
      and(
        eq(tkdClaimLines.status, 'aktif'),
        inList(
          tkdClaimLines.claimId,
          claims.map(({ id }) => id),
        ),
      ),
    )
    .all();
  const linesOf = Map.groupBy(lines, ({ claimId }) => claimId);
  return claims.map(({ id, claimStatus, from, to, requestedOn, decisionOn, ...claim }) => {
    const own = linesOf.get(id) ?? [];
    const spans = own.flatMap(({ day, month }): Span[] =>
      day ? [{ from: day, to: day }] : month ? [monthSpan(month)] : [],
    );
    return {
      ...claim,
      isSettled: claim.grantedMinor !== null || !isOpenClaim({ claimStatus }) || own.some(({ day }) => day),
      periodEnd: to,
      spans: spans.length ? spans : [{ from, to: to ?? requestedOn ?? decisionOn }],
    };
  });
}

const listGrantedClaims = (db: Db, companyId: string): Granted[] =>
  listDatedClaims(db, companyId).flatMap(({ supportId, grantedMinor, spans }) =>
    supportId && grantedMinor ? { supportId, grantedMinor, spans } : [],
  );

interface PaidFile {
  supportId: string;
  stage: TkdStage;
  payments: readonly TkdPaymentRow[];
}

/** TÜBİTAK's files with their payments; what was booked in the cash plan has moved. */
function listPaidFiles(db: Db, companyId: string): PaidFile[] {
  const filter = { companyIds: [companyId], statuses: ['aktif'] } as const;
  const payments = Map.groupBy(listTkdPayments(db, filter), ({ fileId }) => fileId);
  return (payments.size ? listTkdFiles(db, filter) : []).flatMap(({ id, supportId, stage }) => {
    const own = payments.get(id);
    return supportId && own ? { supportId, stage, payments: own } : [];
  });
}

const totalOf = (payments: readonly Pick<TkdPaymentRow, 'amountMinor'>[]): number =>
  payments.reduce((sum, { amountMinor }) => sum + (amountMinor ?? 0), 0);

/** What of the granted money has gone back to TÜBİTAK, of whatever days. An advance that nobody used up was never granted. */
const listRefunds = (paid: readonly PaidFile[]): Granted[] =>
  paid.flatMap(({ supportId, payments }) => {
    const refunds = payments.filter(({ kind, state }) => kind === 'iade' && state !== 'iptal');
    const minor = totalOf(refunds) - Math.max(0, advanceBalanceMinor(payments) ?? 0);
    return minor > 0 ? { supportId, grantedMinor: -minor, spans: [{}] } : [];
  });

/** What a support has brought or still may, by its file; its record may not know of it yet. */
export interface GrantLeft {
  leftMinor: number;
  /** Something of it has gone back to the institution. */
  isRefunded: boolean;
}

const NO_CREDITS: ReadonlySet<string> = new Set();

/** What each of KOSGEB's grants has brought or still may; its line tells whether a support record holds it. */
export function leftOfLines(db: Db, companyId: string) {
  const companyIds = [companyId];
  const files = new Map(listKosFiles(db, { companyIds, statuses: ['aktif'] }).map((file) => [file.id, file]));
  const lines = listKosSupportLines(db, { companyIds, fileIds: [...files.keys()] });
  // What has to go back is still the company's until it does.
  const settled = lines.filter((line) => !(line.returnsLineId && isOpenLine(line)));
  return lines.flatMap((line) => {
    const { supportKind, fileId } = line;
    const file = files.get(fileId);
    if (!file || line.returnsLineId || !KOS_GRANT_KINDS.includes(supportKind)) return [];
    const state = line.state === 'iade_edilecek' ? 'odendi' : line.state;
    const { decision, amountMinor } = supportOfLine(
      { ...file, refusedCredits: NO_CREDITS },
      { ...line, state },
      settled,
    );
    const leftMinor = EXCLUDED_DECISIONS.includes(decision) ? 0 : amountMinor;
    const isRefunded = state === 'iade_edildi' || returnedOf(line, settled) > 0;
    return leftMinor === null ? [] : { line, leftMinor, isRefunded };
  });
}

/** By support, where its file at the institution tells. */
export const leftOfGrants = (db: Db, companyId: string): ReadonlyMap<string, GrantLeft> =>
  new Map([
    ...leftOfFiles(db, companyId),
    ...leftOfLines(db, companyId).flatMap(({ line: { supportId }, ...left }): [string, GrantLeft][] =>
      supportId ? [[supportId, left]] : [],
    ),
  ]);

/** Of TÜBİTAK's grants once something has gone back or nothing more is to come. */
function leftOfFiles(db: Db, companyId: string): [string, GrantLeft][] {
  const paid = listPaidFiles(db, companyId).flatMap(({ supportId, stage, payments }) => {
    const incoming = payments.filter(brings);
    const receivedMinor = totalOf(incoming.filter(({ state }) => state === 'gerceklesti'));
    const refunded = refundedMinor(payments);
    const isOver =
      stage === 'sonlandirildi' ||
      (stage === 'tamamlandi' && receivedMinor > 0 && !incoming.some(({ state }) => state === 'beklenen'));
    return refunded > 0 || isOver ? { supportId, isOver, receivedMinor, refunded } : [];
  });
  if (!paid.length) return [];
  const claims = listGrantedClaims(db, companyId);
  return paid.map(({ supportId, isOver, receivedMinor, refunded }) => {
    const granted = claims.reduce(
      (sum, claim) => sum + (claim.supportId === supportId ? claim.grantedMinor : 0),
      0,
    );
    const brought = isOver ? receivedMinor : Math.max(receivedMinor, granted);
    return [supportId, { leftMinor: Math.max(0, brought - refunded), isRefunded: refunded > 0 }];
  });
}

/** Shares of many expenses don't add up to a decision to the kuruş. */
export const ROUNDING_MINOR = 1_00;

export interface ClaimDoubt {
  /** How much more the grant's shares take of claimed expenses than the decisions have granted: some costs were refused. */
  refusedMinor: number;
  /** Claimed expenses without a share, of which nobody has decided yet. */
  awaitedMinor: number;
  /** Expenses of a running contract that the next claim will ask for. */
  unclaimedMinor: number;
}

const lastDayOf = ({ periodEnd, spans }: DatedClaim): string[] => {
  const last =
    periodEnd ??
    spans
      .flatMap(({ to }) => to ?? [])
      .sort()
      .at(-1);
  return last ? [last] : [];
};

/**
 * What projects under a running contract have spent since the days of their last claim that tells for which expenses it
 * is, without what no grant pays for.
 */
function spentSinceClaims(db: Db, companyId: string, days: Span): [string, number][] {
  const claims = listDatedClaims(db, companyId);
  return [...Map.groupBy(claims, ({ fileId }) => fileId).values()].flatMap((own): [string, number][] => {
    const [file] = own;
    const settled = own.filter(({ isSettled }) => isSettled);
    // Until the first claim is decided all spending waits for it.
    const claimedUntil = settled.length ? settled.flatMap(lastDayOf).sort().at(-1) : '';
    if (!file?.supportId || claimedUntil === undefined) return [];
    // Whoever calls a project finished may still wait for the decision on its last claim.
    const isWaiting = settled.length < own.length && !TKD_FAILED_STAGES.includes(file.stage);
    if (TKD_ENDED_STAGES.includes(file.stage) && !isWaiting) return [];
    const { supportId, projectId } = file;
    const spent = db
      .select({ minor: sql<number>`coalesce(sum(${destekExpenses.amountMinor}), 0)` })
      .from(destekExpenses)
      .innerJoin(
        argeIndExpenseClasses,
        and(entersDeduction, ne(argeIndExpenseClasses.grantEligibility, 'uygun_degil')),
      )
      .where(
        and(
          eq(destekExpenses.projectId, projectId),
          eq(destekExpenses.status, 'aktif'),
          gt(destekExpenses.expenseDate, claimedUntil),
          within(destekExpenses.expenseDate, days.from ?? undefined, days.to ?? undefined),
          notOfPartner(destekExpenses.partyId),
          sql`NOT EXISTS (SELECT 1 FROM ${tkdClaimLines} WHERE ${tkdClaimLines.expenseId} = ${destekExpenses.id} AND ${tkdClaimLines.status} = 'aktif')`,
          sql`NOT EXISTS (SELECT 1 FROM ${destekAllocations} WHERE ${destekAllocations.sourceId} = ${destekExpenses.id} AND ${destekAllocations.supportId} = ${supportId} AND ${destekAllocations.status} = 'aktif')`,
        ),
      )
      .get();
    return spent?.minor ? [[supportId, spent.minor]] : [];
  });
}

const NO_DOUBT: ClaimDoubt = { refusedMinor: 0, awaitedMinor: 0, unclaimedMinor: 0 };

/** By support, what TÜBİTAK's claims leave open of some days. An expense that a later claim asks for again is still open. */
export function doubtsOfClaims(db: Db, companyId: string, days: Span): ReadonlyMap<string, ClaimDoubt> {
  const rows = db
    .selectDistinct({
      claimId: tkdClaims.id,
      claimStatus: tkdClaims.claimStatus,
      supportId: tkdFiles.supportId,
      stage: tkdFiles.stage,
      entitledMinor: tkdClaims.entitledMinor,
      expenseId: destekExpenses.id,
      day: destekExpenses.expenseDate,
      amountMinor: destekExpenses.amountMinor,
      reviewOutcome: tkdClaimLines.reviewOutcome,
      allocationId: destekAllocations.id,
      sharedMinor: destekAllocations.resolvedMinor,
    })
    .from(tkdClaims)
    .innerJoin(tkdFiles, and(eq(tkdFiles.id, tkdClaims.fileId), eq(tkdFiles.status, 'aktif')))
    .innerJoin(tkdClaimLines, and(eq(tkdClaimLines.claimId, tkdClaims.id), eq(tkdClaimLines.status, 'aktif')))
    .innerJoin(
      destekExpenses,
      and(eq(destekExpenses.id, tkdClaimLines.expenseId), eq(destekExpenses.status, 'aktif')),
    )
    .leftJoin(
      destekAllocations,
      and(
        eq(destekAllocations.sourceId, destekExpenses.id),
        eq(destekAllocations.supportId, tkdFiles.supportId),
        eq(destekAllocations.status, 'aktif'),
      ),
    )
    .where(and(eq(tkdClaims.companyId, companyId), eq(tkdClaims.status, 'aktif')))
    .all();
  const claimsOf = new Map(
    [...Map.groupBy(rows, ({ expenseId }) => expenseId)].map(([id, own]) => [
      id,
      new Set(own.map(({ claimId }) => claimId)).size,
    ]),
  );
  const doubts = new Map<string, ClaimDoubt>();
  for (const claim of Map.groupBy(rows, ({ claimId }) => claimId).values()) {
    const [{ supportId, entitledMinor, claimStatus, stage } = { supportId: null }] = claim;
    if (!supportId) continue;
    const known = doubts.get(supportId) ?? { ...NO_DOUBT };
    const isNow = ({ day }: { day: string }) => meets({ from: day, to: day }, days);
    if (typeof entitledMinor === 'number') {
      const shared = claim.filter(
        ({ expenseId, allocationId }) => allocationId && claimsOf.get(expenseId) === 1,
      );
      const beyond = shared.reduce((sum, { sharedMinor }) => sum + (sharedMinor ?? 0), 0) - entitledMinor;
      if (beyond > shared.length * ROUNDING_MINOR && shared.some(isNow)) known.refusedMinor += beyond;
    } else if (isOpenClaim({ claimStatus }) && !TKD_FAILED_STAGES.includes(stage))
      known.awaitedMinor += claim
        .filter((row) => !row.allocationId && row.reviewOutcome !== 'ret' && isNow(row))
        .reduce((sum, { amountMinor }) => sum + (amountMinor ?? 0), 0);
    doubts.set(supportId, known);
  }
  for (const [supportId, unclaimedMinor] of spentSinceClaims(db, companyId, days))
    doubts.set(supportId, { ...NO_DOUBT, ...doubts.get(supportId), unclaimedMinor });
  return doubts;
}

/** KOSGEB's grants that have grown beyond a record of which nothing is left to share. */
const listGrownLines = (db: Db, companyId: string): Granted[] => {
  const shared = db
    .select({ minor: sql`sum(${destekAllocations.resolvedMinor})` })
    .from(destekAllocations)
    .where(and(eq(destekAllocations.supportId, destekSupports.id), eq(destekAllocations.status, 'aktif')));
  const grown = db
    .select({
      id: kosSupportLines.id,
      stage: kosFiles.stage,
      recordedMinor: destekSupports.amountMinor,
      from: kosFiles.appliedOn,
      to: kosFiles.endsOn,
    })
    .from(kosSupportLines)
    .innerJoin(kosFiles, and(eq(kosFiles.id, kosSupportLines.fileId), eq(kosFiles.status, 'aktif')))
    .innerJoin(destekSupports, eq(destekSupports.id, kosSupportLines.supportId))
    .where(
      and(
        eq(kosSupportLines.companyId, companyId),
        eq(kosSupportLines.status, 'aktif'),
        isNull(kosSupportLines.returnsLineId),
        inList(kosSupportLines.supportKind, KOS_GRANT_KINDS),
        lte(destekSupports.amountMinor, sql`(${shared})`),
      ),
    )
    .all();
  const lines = grown.length ? listKosSupportLines(db, { companyIds: [companyId] }) : [];
  const known = new Map(lines.map((line) => [line.id, line]));
  return grown.flatMap(({ id, stage, recordedMinor, from, to }) => {
    const line = known.get(id);
    if (!line?.supportId || line.state === 'iade_edilecek' || KOS_WITHDRAWN_STATES.includes(line.state))
      return [];
    const isPaid = line.state === 'odendi';
    if (!isPaid && !KOS_APPROVED_STAGES.includes(stage)) return [];
    const paidMinor = (isPaid ? line.paidMinor : line.officialAmountMinor) ?? 0;
    // The record has heard of what went back, too.
    const grantedMinor = paidMinor - returnedOf(line, lines);
    return grantedMinor > (recordedMinor ?? 0)
      ? { supportId: line.supportId, grantedMinor, spans: [{ from, to }] }
      : [];
  });
};

/** By support. */
export const grantedParts = (db: Db, companyId: string): ReadonlyMap<string, readonly GrantedPart[]> =>
  Map.groupBy(
    [
      ...listGrantedClaims(db, companyId),
      ...listRefunds(listPaidFiles(db, companyId)),
      ...listGrownLines(db, companyId),
    ],
    ({ supportId }) => supportId,
  );

import {
  type BeyannameMeta,
  beyannameTicariSonuc,
  type DeclarationSlot,
  declarationSlot,
} from '#shared/belge/taninma/beyanname/meta.ts';
import { declaredDays } from '#shared/belge/taninma/beyanname/period.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import type { Days } from '#shared/sirket/periods/fiscal-year.ts';
import { parseWireJson } from '#shared/wire/worker-wire.ts';
import type { Db } from '../../db/connection.ts';
import {
  linkTrialBalanceToDeclaration,
  type TrialBalanceRow,
  trialBalancesOfDeclaration,
} from '../../db/stores/analiz/trial-balances.ts';
import { type DeclarationRow, getDeclaration } from '../../db/stores/beyanname/declarations.ts';
import { fileReadReturn, setDeclarationStatus } from '../../db/stores/beyanname/filing.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import { getFiscalPeriod } from '../../db/stores/sirket/periods.ts';
import { getUploadedFile } from '../../db/stores/uploaded-files.ts';
import type { HandlerContext, WriteContext } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import { veriDegisti } from '../../runtime/data-changed.ts';
import { karsilastirmaTetikleBeyanname } from '../comparisons.ts';
import { declarationReader } from './read-totals.ts';

/** The day and the totals that the return's file gives wherever it is picked, and its commercial result. */
function readReturn(meta: BeyannameMeta, kind: DeclarationSlot['kind'], printed: readonly string[]) {
  const result = beyannameTicariSonuc(meta);
  const { filedAt, ...read } = declarationReader.get().read(printed);
  return {
    filedAt,
    totals: {
      ...(result && { ticariKarMinor: decimalToMinor(result) }),
      ...(read.kind === kind && read.totals),
    },
  };
}

/** Whether the return names the fiscal year whose period the user chose, or none at all. */
function isOfYear({ usedYear }: BeyannameMeta, printed: readonly string[], year: Days): boolean {
  const { startDate, endDate } = year;
  const days = declaredDays(printed);
  if (days) return days.from <= endDate && days.to >= startDate;
  return !usedYear || (Number(startDate.slice(0, 4)) <= usedYear && usedYear <= Number(endDate.slice(0, 4)));
}

/**
 * An uploaded tax return is also a filed declaration: records it and links the draft that was read from it. A return
 * whose kind or quarter could not be read, or of another year, is none, for a wrong record would count as filed.
 */
export function beyannameKaydiYaz(
  ctx: WriteContext,
  draft: TrialBalanceRow,
  printed: readonly string[],
): TrialBalanceRow {
  const { id, companyId, periodId, fileId, detectedKind, headerMetaJson } = draft;
  const meta = detectedKind === 'BEYANNAME' ? parseWireJson<BeyannameMeta>(headerMetaJson) : null;
  const period = getFiscalPeriod(ctx.db, periodId);
  if (!meta || !period || draft.declarationId) return draft;
  const years = companyYears(ctx.db, companyId);
  const year = years.fiscalYearOf(period);
  const slot = declarationSlot(meta, period.year, years.taxQuartersOf(year));
  if (!slot || !isOfYear(meta, printed, year)) return draft;
  const filed = fileReadReturn(ctx.repo, {
    companyId,
    periodId,
    ...slot,
    source: 'pdf',
    fileId,
    sha256: fileId ? getUploadedFile(ctx.db, fileId)?.sha256 : null,
    sourceLabel: draft.sourceLabel,
    ...readReturn(meta, slot.kind, printed),
    detailJson: headerMetaJson,
    status: 'verildi',
    note: UPLOADED,
  });
  if (!filed) return draft;
  const { row, superseded } = filed;
  const linked = linkTrialBalanceToDeclaration(ctx.repo, id, draft.version, row.id);
  karsilastirmaTetikleBeyanname(ctx, companyId, row.periodLabel);
  veriDegisti(ctx, { companyId, periodId, turler: ['beyanname'] });
  auditRecord(ctx, {
    table: 'declarations',
    id: row.id,
    companyId,
    after: {
      ...slot,
      source: row.source,
      status: row.status,
      trialBalanceId: id,
      yeriniAldigi: superseded?.id ?? null,
    },
  });
  return linked;
}

const UPLOADED = 'Belge yükle ile yüklenen beyanname PDF’i';

/** A record that was there before, or that another upload gives as well, stays filed without this one. */
const isOfUploadAlone = (db: Db, draft: Pick<TrialBalanceRow, 'id'>, { id, note }: DeclarationRow): boolean =>
  note === UPLOADED &&
  !trialBalancesOfDeclaration(db, id).some((other) => other.id !== draft.id && other.status !== 'reddedildi');

/** Takes back the declaration of a rejected draft; the one that it had replaced counts again. */
export function beyannameKaydiniReddet(
  ctx: HandlerContext,
  draft: TrialBalanceRow,
  reason: string,
): DeclarationRow | null {
  const { companyId, periodId, declarationId } = draft;
  const declaration = declarationId ? getDeclaration(ctx.db, declarationId) : undefined;
  if (!declaration || declaration.status === 'arsiv') return declaration ?? null;
  if (!isOfUploadAlone(ctx.db, draft, declaration)) return declaration;
  const { id, version, status } = declaration;
  const archived = setDeclarationStatus(
    ctx.repo,
    id,
    version,
    'arsiv',
    reason,
    'Yeni yükleme reddedildi; önceki beyanname yeniden geçerli',
  );
  veriDegisti(ctx, { companyId, periodId, turler: ['beyanname'] });
  karsilastirmaTetikleBeyanname(ctx, companyId, archived.periodLabel);
  auditRecord(ctx, {
    table: 'declarations',
    id,
    companyId,
    before: { status },
    after: { status: archived.status },
    reason,
  });
  return archived;
}

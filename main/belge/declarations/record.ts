import {
  type BeyannameMeta,
  beyannameTicariSonuc,
  declarationSlot,
} from '#shared/belge/taninma/beyanname/meta.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import { parseWireJson } from '#shared/wire/worker-wire.ts';
import {
  linkTrialBalanceToDeclaration,
  type TrialBalanceRow,
} from '../../db/stores/analiz/trial-balances.ts';
import { type DeclarationRow, getDeclaration } from '../../db/stores/beyanname/declarations.ts';
import { createDeclaration, setDeclarationStatus } from '../../db/stores/beyanname/filing.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import { getFiscalPeriod } from '../../db/stores/sirket/periods.ts';
import { getUploadedFile } from '../../db/stores/uploaded-files.ts';
import type { HandlerContext, WriteContext } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import { veriDegisti } from '../../runtime/data-changed.ts';
import { karsilastirmaTetikleBeyanname } from '../comparisons.ts';

function totalsOf(meta: BeyannameMeta): { ticariKarMinor?: number } {
  const result = beyannameTicariSonuc(meta);
  return result ? { ticariKarMinor: decimalToMinor(result) } : {};
}

/**
 * An uploaded tax return is also a filed declaration: records it and links the draft that was read from it. A return
 * whose kind or quarter could not be read is none, for a wrong record would count as filed.
 */
export function beyannameKaydiYaz(ctx: WriteContext, draft: TrialBalanceRow): TrialBalanceRow {
  const { id, companyId, periodId, fileId, detectedKind, headerMetaJson } = draft;
  const meta = detectedKind === 'BEYANNAME' ? parseWireJson<BeyannameMeta>(headerMetaJson) : null;
  const period = getFiscalPeriod(ctx.db, periodId);
  const years = companyYears(ctx.db, companyId);
  const quarters = period ? years.taxQuartersOf(years.fiscalYearOf(period)) : [];
  const slot = meta && period && !draft.declarationId ? declarationSlot(meta, period.year, quarters) : null;
  if (!meta || !slot) return draft;
  const { row, superseded } = createDeclaration(
    ctx.repo,
    {
      companyId,
      periodId,
      ...slot,
      source: 'pdf',
      fileId,
      sha256: fileId ? getUploadedFile(ctx.db, fileId)?.sha256 : null,
      sourceLabel: draft.sourceLabel,
      totalsJson: canonicalJson(totalsOf(meta)),
      detailJson: headerMetaJson,
      status: 'verildi',
      note: 'Belge yükle ile yüklenen beyanname PDF’i',
    },
    'Beyanname PDF’i yüklendi',
  );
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

/** Takes back the declaration of a rejected draft; the one that it had replaced counts again. */
export function beyannameKaydiniReddet(
  ctx: HandlerContext,
  { companyId, periodId, declarationId }: TrialBalanceRow,
  reason: string,
): DeclarationRow | null {
  const declaration = declarationId ? getDeclaration(ctx.db, declarationId) : undefined;
  if (!declaration || declaration.status === 'arsiv') return declaration ?? null;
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

import type { BeyannameMeta } from '#shared/belge/taninma/beyanname/meta.ts';
import { parseWireJson } from '#shared/wire/worker-wire.ts';
import type { Db } from '../../db/connection.ts';
import { kurumlarDeclarationOf } from '../../db/stores/beyanname/declarations.ts';
import { getFiscalPeriod } from '../../db/stores/sirket/periods.ts';

/** What the corporate tax return of a period says outside its statements, and where that was read. */
export interface BeyannameHeader {
  meta: BeyannameMeta;
  kaynak: 'mizan' | 'beyanname';
  declarationId: string | null;
  label: string | null;
}

/** From the trial balance itself when it was read from a return, else from the filed return of the period. */
export function beyannameMetaOf(
  db: Db,
  companyId: string,
  periodId: string,
  headerMetaJson: string | null,
): BeyannameHeader | null {
  const own = parseWireJson<BeyannameMeta>(headerMetaJson);
  if (own) return { meta: own, kaynak: 'mizan', declarationId: null, label: null };
  const year = getFiscalPeriod(db, periodId)?.year ?? null;
  const declaration = kurumlarDeclarationOf(db, companyId, periodId, year);
  const meta = declaration?.status === 'verildi' && parseWireJson<BeyannameMeta>(declaration.detailJson);
  if (!meta) return null;
  const { id, sourceLabel } = declaration;
  return {
    meta,
    kaynak: 'beyanname',
    declarationId: id,
    label: sourceLabel ? `Beyanname (${sourceLabel})` : 'Beyanname',
  };
}

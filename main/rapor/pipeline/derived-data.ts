/*
 * Composes a Turkish sentence naming the kinds of self-derived data on which a module's report
 * rests, or null when there are none. Two lists of modules decide which kinds can matter, and the
 * database then tells whether such data exists for the given companies and period.
 */
import type { ModuleId } from '#shared/access/modules.ts';
import type { Db } from '../../db/connection.ts';
import { listDeclarations } from '../../db/stores/beyanname/declarations.ts';
import { derivedAnalysisId } from '../../db/stores/beyanname/derivation-runs.ts';

const ANALIZE_DAYANAN: readonly ModuleId[] = ['analiz', 'uyum', 'banka', 'karar'];
const BEYANNAMEYE_DAYANAN: readonly ModuleId[] = ['uyum'];

const DERIVED_ANALYSIS =
  'analiz çalıştırması (bilanço, gelir tablosu, oranlar, skorlar ve bulgular; mizandan kendiliğinden türetildi)';
const DERIVED_DECLARATIONS =
  'beyanname tahminleri (mizandan hesaplanan, tahmini; gerçek beyanname gelince yerini bırakır)';

/** Tells the reader what the program derived by itself and nobody entered. */
export function turetilmisVeriDipnotu(
  db: Db,
  moduleId: ModuleId,
  companyIds: readonly string[],
  periodId: string | null,
): string | null {
  if (!companyIds.length || !periodId) return null;
  // The module is tested first, so the others cost no query. One company with a derived analysis
  // is enough.
  const analysis =
    ANALIZE_DAYANAN.includes(moduleId) &&
    companyIds.some((companyId) => derivedAnalysisId(db, companyId, periodId));
  const declarations =
    BEYANNAMEYE_DAYANAN.includes(moduleId) &&
    listDeclarations(db, { companyIds, periodId, statuses: ['turetilmis'] }).length > 0;
  // Only 'uyum' is in both lists, so it alone can name both parts, joined by a semicolon; 'banka'
  // can name just the analysis.
  const parts = [analysis && DERIVED_ANALYSIS, declarations && DERIVED_DECLARATIONS].filter(Boolean);
  return parts.length ? `Bu raporun şu bölümleri türetilmiş veriye dayanır: ${parts.join('; ')}.` : null;
}

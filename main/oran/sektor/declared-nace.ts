/*
 * Follows a run to its trial balance and reads the activity code from the FAALIYET_KODU check
 * stored there, then formats it and wraps it in a suggestion for the company card. A missing trial
 * balance, an unread line and a malformed code are ordinary answers with a reason, not errors.
 */
import type { ResultOf } from '#shared/contracts/define.ts';
import type { sektorBeyannameNaceOnerisi } from '#shared/contracts/sirket/nace.ts';
import { formatNaceDigits } from '#shared/sirket/companies/nace.ts';
import { buildNaceSuggestion } from '#shared/sirket/companies/nace-suggestion.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import { requireRun } from '../../analiz/context/records.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { trialBalances } from '../../db/schema/index.ts';
import { listChecks } from '../../db/stores/analiz/run-results.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireCompany, toCompany } from '../../sirket/companies/company.ts';

type Answer = ResultOf<typeof sektorBeyannameNaceOnerisi>;

/** The activity code as the declaration has it; undefined when its line wasn't read. */
function declaredCode(db: Db, trialBalanceId: string): string | undefined {
  const check = listChecks(db, { trialBalanceId }).find(({ checkCode }) => checkCode === 'FAALIYET_KODU');
  if (!check) return undefined;
  const detail = parseJson(check.detailJson ?? '');
  const known = typeof detail === 'object' && detail !== null && 'faaliyetKodu' in detail;
  // An unusable detail gives '' and not undefined, because the line was there. The caller tells
  // the two apart and words its refusal accordingly.
  return known && typeof detail.faaliyetKodu === 'string' ? detail.faaliyetKodu : '';
}

/** Offers the activity code of the run's declaration for the company card; nothing is written. */
export function beyannameNaceSuggestion(ctx: HandlerContext, runId: string): Answer {
  const { companyId, trialBalanceId, runNo } = requireRun(ctx, runId);
  const company = toCompany(requireCompany(ctx.db, companyId));
  // Refusals carry the same four keys as an offer, so the caller still learns which company is
  // meant.
  const unavailable = (reason: string): Answer => ({ available: false, reason, companyId, suggestion: null });

  const trialBalance = findById(ctx, trialBalances, trialBalanceId);
  if (!trialBalance) return unavailable('Çalıştırmanın mizanı bulunamadı.');
  const declared = declaredCode(ctx.db, trialBalance.id);
  // The test has to be for undefined: a plain truth test would also catch '' and report a line
  // that was read as unread.
  if (declared === undefined)
    return unavailable(
      'Bu çalıştırmanın beyannamesinde "Faaliyet Kodu" satırı okunmadı. Kurumlar vergisi beyannamesinde bu alan bulunmayabilir; vergi levhasını Veri > Şirketler ekranında şirket kartından yükleyin.',
    );
  // '620101' becomes '62.01.01'; what doesn't have the form of a code, '' included, ends in the
  // refusal below.
  const code = formatNaceDigits(declared);
  if (!code)
    return unavailable('Beyannamede okunan faaliyet kodu NACE kodu biçiminde değil; öneri yapılmadı.');
  // The evidence quotes the code as declared, while code holds the formatted one. The
  // classification stays null since the same digits can name another trade in another version, and
  // the warning leaves that choice to the user. An empty source label drops out of the detail
  // without leaving a stray separator.
  const suggestion = buildNaceSuggestion({
    code,
    name: null,
    evidence: `Beyanname üst verisi: Faaliyet Kodu ${declared}`,
    source: 'beyanname',
    detail: ['Beyanname', trialBalance.sourceLabel, `çalıştırma #${runNo}`].filter(Boolean).join(' · '),
    classification: null,
    confidence: 'orta',
    warnings: [
      'Beyannamede kodun hangi sınıflama sürümüne (NACE Rev.2, Rev.2.1 veya US-97) ait olduğu yazmıyor; sürümü onay sırasında siz belirtmelisiniz.',
    ],
    fileId: null,
    company,
  });
  return { available: true, reason: null, companyId, suggestion };
}

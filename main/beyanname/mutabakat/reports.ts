/*
 * Offers two reports built on a saved reconciliation, a document of its differences and a letter
 * to one counterparty, plus a summary registered under the first one's code. All three go through
 * savedOf, which resolves the company, picks the record, notes it among the books, reads it and
 * checks whose it is. Staleness is asked of outdatedMatch, once for settled records in general and
 * once for the letter alone. Nothing is on offer until registerMutabakatReports has run.
 */
import { setImmediate } from 'node:timers/promises';
import {
  counterpartyLetter,
  reconciliationDocument,
  type SavedReconciliation,
} from '#shared/beyanname/mutabakat/report.ts';
import { mutabakatOzeti } from '#shared/beyanname/mutabakat/summary.ts';
import { withPauses } from '#shared/data/steps.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { MUTABAKAT_MEKTUP_REPORT_CODE, MUTABAKAT_REPORT_CODE } from '#shared/rapor/codes.ts';
import { COMPANY_PARAM, type ReportParamSpec, type ReportParams, textParam } from '#shared/rapor/params.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { noteBooks } from '../../db/noted-books.ts';
import { reconciliationMatches } from '../../db/schema/index.ts';
import { listReconciliationMatches } from '../../db/stores/beyanname/reconciliation-matches.ts';
import { registerOzetSaglayici } from '../../rapor/assessment/providers.ts';
import type { ReportBuildContext } from '../../rapor/definitions/build-context.ts';
import { offerReports } from '../../rapor/definitions/registry.ts';
import { judgeSettled, settledBook } from '../../rapor/definitions/settled-records.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import { kayitOku } from './saved.ts';
import { outdatedMatch } from './settled.ts';

const RECORD_PARAM: ReportParamSpec = {
  key: 'kayit',
  label: 'Kayıtlı mutabakat',
  type: 'metin',
  hint: 'Boş bırakılırsa şirketin son kaydedilen mutabakatı alınır.',
};
const PARTY_PARAM: ReportParamSpec = {
  key: 'karsiTaraf',
  label: 'Karşı taraf',
  type: 'metin',
  required: true,
  hint: 'Vergi numarası ya da unvanı.',
};

/** The chosen reconciliation, else the company's last one. */
const savedIdOf = (params: ReportParams, db: Db): string | undefined =>
  textParam(params, RECORD_PARAM.key) ??
  listReconciliationMatches(db, {
    companyId: textParam(params, COMPANY_PARAM.key) ?? '',
    statuses: ['aktif'],
  })[0]?.id;

/** Whoever opens the letter sees the reconciliation's warnings; its addressee would be sent what is wrong by now. */
async function outlived(params: ReportParams, db: Db): Promise<string | null> {
  const saved = findById({ db }, reconciliationMatches, savedIdOf(params, db) ?? '');
  // An archived record can be reached here because savedIdOf passes on an id from the parameter
  // without looking at its status; just its fallback is limited to active ones. The returned text
  // is the reason the letter is withheld, and null means there is none.
  if (saved?.status === 'arsiv') return `${saved.title} mutabakatı arşivde olduğu için mektubu gönderilmedi.`;
  // A record that isn't found gives null rather than an error, which leaves the complaint to
  // savedOf when the letter is built.
  return saved ? withPauses(outdatedMatch(db, saved), setImmediate) : null;
}

async function savedOf(params: ReportParams, ctx: ReportBuildContext): Promise<SavedReconciliation> {
  const {
    id: companyId,
    name: companyName,
    taxNo,
  } = requireCompany(ctx.db, textParam(params, COMPANY_PARAM.key) ?? '');
  const id = savedIdOf(params, ctx.db);
  // Reached when the parameter is blank and the company has no active reconciliation either.
  if (!id)
    throw fieldError(
      RECORD_PARAM.key,
      'Şirketin kayıtlı mutabakatı yok. Mutabakat ekranında bir listeyi eşleştirip kaydedin.',
    );
  // Noted before the read, so the record counts as used even if reading it or the company check
  // below throws.
  noteBooks(settledBook(reconciliationMatches, id));
  const saved = await withPauses(kayitOku(ctx, id), setImmediate);
  // kayitOku checks that the user may see the record's company, not that it is the company chosen
  // here. Without this check, one company's name and tax number would head another's figures.
  if (saved.companyId !== companyId)
    throw fieldError(RECORD_PARAM.key, 'Seçilen mutabakat bu şirkete ait değil.');
  // The name and tax number are the company's present ones, laid over the saved row.
  return { ...saved, companyName, taxNo };
}

export function registerMutabakatReports(): void {
  judgeSettled(reconciliationMatches, ({ db }, saved) => withPauses(outdatedMatch(db, saved), setImmediate));
  const shared = { moduleId: 'uyum', permission: 'export' } as const;
  offerReports(
    {
      ...shared,
      code: MUTABAKAT_REPORT_CODE,
      title: 'e-Fatura mutabakatı',
      description: 'Fatura listesi ile muavin ve KDV beyanı arasındaki farklar, belge belge.',
      params: [COMPANY_PARAM, RECORD_PARAM],
      build: async (params, ctx) => reconciliationDocument(await savedOf(params, ctx)),
    },
    {
      ...shared,
      code: MUTABAKAT_MEKTUP_REPORT_CODE,
      title: 'Fatura mutabakat mektubu',
      description: 'Bir karşı tarafa, farklı çıkan faturalarını bildiren mektup.',
      isLetter: true,
      params: [COMPANY_PARAM, RECORD_PARAM, PARTY_PARAM],
      outlived,
      build: async (params, ctx) =>
        counterpartyLetter(await savedOf(params, ctx), textParam(params, PARTY_PARAM.key) ?? ''),
    },
  );
  registerOzetSaglayici(MUTABAKAT_REPORT_CODE, async ({ params, ctx }) =>
    mutabakatOzeti(await savedOf(params, ctx)),
  );
}

/*
 * Wires the e-invoice XML contracts to their handlers. Picking and saving share one InvoicePicks,
 * created once per registration, so what one call opened can be found by a later save. The file
 * dialog, the parsing and the writing of list rows happen in prepare steps, whose result the
 * handler then gets as its third argument.
 */
import { EFATURA_XML_DOSYA_FILTRELERI } from '#shared/beyanname/efatura/limits.ts';
import {
  efaturaXmlArsivle,
  efaturaXmlDetay,
  efaturaXmlDosyaSec,
  efaturaXmlKaydet,
  efaturaXmlListe,
  efaturaXmlMutabakatListesi,
} from '#shared/contracts/beyanname/efatura-xml.ts';
import type { ReadInvoices } from '#workers/parse/ubl/read-files.ts';
import { writingAhead } from '../../db/rows-ahead.ts';
import { requireActiveCompany } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import { ParseWorkerClient } from '../../runtime/threads/parse-worker-client.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { changeInvoiceStatus, listInvoices, requireInvoice } from './invoices.ts';
import { InvoicePicks, openPick } from './picks.ts';
import { savePick } from './save.ts';
import { detailsOf, toFaturaDto } from './stored.ts';
import { saveXmlList, writeXmlListAhead } from './xml-list.ts';

const DIALOG = {
  title: 'e-Fatura / e-Arşiv XML dosyalarını ya da ZIP arşivini seçin (birden çok seçilebilir)',
  filters: EFATURA_XML_DOSYA_FILTRELERI,
};

export function registerEfaturaXmlService(router: Router, deps: ServiceDeps): void {
  const worker = new ParseWorkerClient(deps.logger);
  const picks = new InvoicePicks();
  router.handle(
    efaturaXmlDosyaSec,
    ({ companyId }, ctx, read: ReadInvoices | null) =>
      read ? openPick(picks, ctx, companyId, read) : { status: 'iptal' as const },
    {
      async prepare() {
        const paths = await deps.pickFiles(DIALOG);
        // A closed dialog gives no paths. The null skips the worker and makes the handler answer
        // 'iptal' instead of opening a pick.
        return paths.length ? worker.run('readInvoiceFiles', { paths }) : null;
      },
    },
  );
  router.handle(efaturaXmlKaydet, (input, ctx) => savePick(picks, input, ctx));
  router.handle(efaturaXmlListe, listInvoices);
  router.handle(efaturaXmlDetay, ({ id }, ctx) => {
    const row = requireInvoice(ctx, id);
    return { fatura: toFaturaDto(row), ...detailsOf(row) };
  });
  router.handle(efaturaXmlArsivle, changeInvoiceStatus);
  router.handle(efaturaXmlMutabakatListesi, saveXmlList, {
    prepare(input, ctx) {
      // Stands before the writing so that no rows are written for a company that fails the guard.
      requireActiveCompany(ctx, input.companyId);
      return writingAhead(ctx, (rows) => writeXmlListAhead(rows, input));
    },
    // Takes the rows that writingAhead adds to the result of writeXmlListAhead.
    release: ({ rows }) => rows.release(),
  });
}

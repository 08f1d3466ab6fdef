/*
 * Connects the customer handlers to the router and offers the customer file and aging reports. It
 * also registers a short summary for each report, whose rules pick the rows that call for action
 * and word a sentence about their number. The summaries take their codes from the report
 * definitions, so the two cannot drift apart.
 */
import { LIMIT_STATE_LABELS } from '#shared/musteri/dosya/codes.ts';
import { normalizeCell } from '#shared/rapor/print/cell-format.ts';
import { formatInteger } from '#shared/text/display.ts';
import { registerBelgeOzeti } from '../rapor/assessment/document-summary.ts';
import { offerReports } from '../rapor/definitions/registry.ts';
import type { Router } from '../router/router.ts';
import type { ServiceDeps } from '../service-deps.ts';
import { registerCustomerHandlers } from './dosya/customers.ts';
import { registerDocumentHandlers } from './dosya/documents.ts';
import { registerFileRecordHandlers } from './dosya/file-records.ts';
import { customerFileReport, LIMITS_HEADING } from './dosya/report.ts';
import { agingReport } from './muavin/aging-report.ts';
import { registerLedgerCalculations } from './muavin/calculations.ts';
import { registerLinkHandlers } from './muavin/links.ts';
import { registerLedgerHandlers } from './muavin/upload.ts';

export function registerMusteriService(router: Router, deps: ServiceDeps): void {
  registerCustomerHandlers(router);
  registerFileRecordHandlers(router);
  registerDocumentHandlers(router, deps);
  registerLedgerHandlers(router, deps);
  registerLinkHandlers(router);
  registerLedgerCalculations(router);
  offerReports(customerFileReport, agingReport);
  registerBelgeOzeti({
    kod: agingReport.code,
    konu: 'Cari yaşlandırma',
    rota: '/musteri/cari-yaslandirma',
    dayanak: ['Yüklenen muavin defterin cari hareketleri'],
    bekleyen: [
      {
        // The cell is normalised before it is read as a number; a zero balance does not count as
        // waiting.
        bekler: ({ g366: oldest }) => Number(normalizeCell(oldest).value) > 0,
        oncelik: 'yuksek',
        // Only the number of rows enters the sentence, so no customer is named in it.
        metin: ({ length }) => `${formatInteger(length)} carinin bir yıldan eski açık kalemi var.`,
      },
      {
        // Tested independently of the rule above: a customer with open items in both age bands is
        // counted in both sentences.
        bekler: ({ g181_365: old }) => Number(normalizeCell(old).value) > 0,
        oncelik: 'orta',
        // Same form as the sentence above, with the lower priority because these items are
        // younger.
        metin: ({ length }) => `${formatInteger(length)} carinin 181–365 gündür açık kalemi var.`,
      },
    ],
  });
  registerBelgeOzeti({
    kod: customerFileReport.code,
    konu: 'Müşteri dosyaları',
    rota: '/musteri/dosyalar',
    dayanak: ['Müşteri kartları, limitler ve görüşler'],
    bekleyen: [
      {
        tablo: LIMITS_HEADING,
        // The report itself warns of those that are exceeded.
        bekler: ({ state }) => state === LIMIT_STATE_LABELS.dolu,
        oncelik: 'yuksek',
        // Counts limits, not customers: one with two full limits adds two.
        metin: ({ length }) => `${formatInteger(length)} müşteri limiti dolu.`,
      },
    ],
  });
}

/*
 * Connects the statement features to the program: the router handlers for import, stored
 * statements, lines, flow classes and rules, the statement report, and a summary that counts the
 * movements still without a record.
 */
import { MATCH_STATUS_LABELS } from '#shared/nakit/ekstre/vocabulary.ts';
import { formatInteger } from '#shared/text/display.ts';
import { registerBelgeOzeti } from '../../rapor/assessment/document-summary.ts';
import { offerReports } from '../../rapor/definitions/registry.ts';
import type { Router } from '../../router/router.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { registerStatementRuleHandlers } from '../flow-classes/rules.ts';
import { registerFlowClassHandlers } from '../flow-classes/service.ts';
import { registerStatementImport } from './import.ts';
import { registerLineService } from './lines.ts';
import { statementReport } from './report.ts';
import { registerStoredStatements } from './stored.ts';

export function registerStatementServices(router: Router, deps: ServiceDeps): void {
  registerStatementImport(router, deps);
  registerStoredStatements(router);
  registerLineService(router);
  offerReports(statementReport);
  registerBelgeOzeti({
    kod: statementReport.code,
    konu: 'Ekstrenin mutabakatı',
    rota: '/nakit/ekstre',
    dayanak: ['Ekstrenin hareketleri ve eşleştikleri kayıtlar'],
    bekleyen: [
      {
        tablo: 'Hareketler',
        // Rows of the report carry the label shown to the user, not the status key, so the
        // comparison has to go through the same label table. Comparing with 'eslesmedi' itself
        // would find nothing.
        bekler: ({ status }) => status === MATCH_STATUS_LABELS.eslesmedi,
        oncelik: 'orta',
        metin: ({ length }) => `${formatInteger(length)} hareket bir kayıtla eşleşmedi.`,
      },
    ],
  });
  registerFlowClassHandlers(router);
  registerStatementRuleHandlers(router);
}

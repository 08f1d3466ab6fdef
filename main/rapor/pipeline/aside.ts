import type { ExecutiveSummaryDto } from '#shared/rapor/degerlendirme/dto.ts';
import type { BuiltReport, ReportOrder } from './build.ts';

/** What another thread does for the reports of a large data file; null when it is to be done on this one. */
export interface ReportsAside {
  build(order: ReportOrder): Promise<BuiltReport | null>;
  /** The evaluation with which the report would open. */
  evaluate(order: ReportOrder): Promise<ExecutiveSummaryDto | null>;
}

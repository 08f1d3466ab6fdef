import type { ExecutiveSummary } from '#shared/ozet/degerlendirme/summary.ts';
import type { ReportDocument, ReportSection } from '#shared/reports/document.ts';
import type { ReportDefinition } from '../rapor/definitions/registry.ts';

export const testDocument = (...sections: ReportSection[]): ReportDocument => ({
  code: 'deneme',
  title: 'Deneme',
  scope: [],
  sections,
});

/** A report that shows nothing unless the test says so. */
export const testReport = (fields: Partial<ReportDefinition> = {}): ReportDefinition => ({
  code: 'deneme',
  moduleId: 'analiz',
  title: 'Deneme',
  description: '',
  permission: 'export',
  build: () => testDocument(),
  ...fields,
});

export const testSummary = (fields: Partial<ExecutiveSummary> = {}): ExecutiveSummary => ({
  kod: 'deneme',
  duzey: 'iyi',
  yargi: 'Durum iyi.',
  dikkat: [],
  yol: [],
  dayanak: [],
  kapsam: '2025',
  asama: 'on',
  uyarilar: [],
  toplamDikkat: fields.dikkat?.length ?? 0,
  ...fields,
});

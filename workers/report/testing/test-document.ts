import type { ReportDocument, ReportSection } from '#shared/reports/document.ts';

export const testDocument = (...sections: ReportSection[]): ReportDocument => ({
  code: 'deneme',
  title: 'Deneme',
  scope: [],
  sections,
});

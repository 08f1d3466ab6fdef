/*
 * Wraps the given sections in a minimal report document.
 */
import type { ReportDocument, ReportSection } from '#shared/rapor/document.ts';

export const testDocument = (...sections: ReportSection[]): ReportDocument => ({
  code: 'deneme',
  title: 'Deneme',
  scope: [],
  sections,
});

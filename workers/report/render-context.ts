import type { ReportBrand, ReportSignature, TemplateLayout } from '#shared/rapor/appearance.ts';

/** All that a writer knows besides the document. */
export interface ReportRenderContext {
  brand: ReportBrand;
  layout: TemplateLayout;
  generatedAt: Date;
  /** The user's display name. */
  generatedBy: string;
  appVersion: string;
  engineVersion: string;
  excelFormulas: boolean;
  signature: ReportSignature;
  fontsDir?: string;
}

import type { ExecutiveSummary } from '#shared/rapor/degerlendirme/summary.ts';
import type { ReportParams } from '#shared/rapor/params.ts';
import { testDocument } from '#workers/report/testing/test-document.ts';
import type { ReportDefinition } from '../rapor/definitions/registry.ts';
import type { TestUser } from './test-core.ts';

export { testDocument };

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

/**
 * `toplamDikkat` follows the given `dikkat`: three items make it 3, none makes it 0. A total named
 * in `fields` still wins, as they are spread last.
 */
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

/** The words of a report's preview as a reader meets them, cell after cell. */
export async function reportText(user: TestUser, code: string, params: ReportParams): Promise<string> {
  // The style block must go before the tags are stripped, or its rules would stay as words. A `~`
  // that closes a span is joined to what follows, since the tag would otherwise become a space.
  const { html } = await user.call('rapor.preview', { tur: 'rapor', code, params });
  return html
    .join('')
    .replace(/<style>.*?<\/style>/s, '')
    .replace(/~<\/span>/g, '~')
    .replace(/<[^>]+>/g, ' ')
    .replace(/\s+/g, ' ');
}

/*
 * Bundles the report renderer with its worker into a temporary folder and renders there twice with
 * the same context: first without fonts, to read the error, then with them, in each report format.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { renderReport } from '#main/rapor/pipeline/render.ts';
import { testDocument } from '#main/testing/test-reports.ts';
import { REPORT_FORMATS } from '#shared/rapor/formats.ts';
import { amountTable, renderContext } from '#workers/report/testing/samples.ts';
import { bundleCode, copyFonts, ENTRIES } from './build.ts';

test('bundled and away from all packages, the writers need only the fonts, and say where they looked for them', async () => {
  const root = mkdtempSync(join(tmpdir(), 'zevra-writers-'));
  onTestFinished(() => {
    vi.unstubAllEnvs();
    rmSync(root, { recursive: true });
  });
  // The expected message ends its list with main/fonts, so the code must stand in a folder named
  // main.
  const code = join(root, 'program', 'dist', 'main');
  await bundleCode(
    { render: 'main/rapor/pipeline/render.ts', 'report-worker': ENTRIES['report-worker'] },
    code,
  );
  writeFileSync(join(root, 'package.json'), '{ "type": "module" }');
  const bundled: { renderReport: typeof renderReport } = await import(
    pathToFileURL(join(code, 'render.js')).href
  );
  const document = testDocument(amountTable([{ ad: 'Kasa', tutar: 100 }]));
  const rc = renderContext({ fontsDir: join(root, 'given') });
  // This folder stays empty and the one named by the variable is never made, so the search passes
  // both and goes on to the folder beside the code.
  mkdirSync(join(root, 'given'));
  vi.stubEnv('ZV_FONTS_DIR', join(root, 'named'));

  await expect(bundled.renderReport(document, 'pdf', rc)).rejects.toHaveProperty(
    'cause.message',
    expect.stringMatching(
      /^PDF yazı tipleri bulunamadı \(DejaVu Sans\)\. Aranan klasörler: \S.*given; .*named; .*main.fonts; /,
    ),
  );

  // Fills the fonts folder beside the code, the third place in the message, so the same context
  // now succeeds.
  copyFonts(code);
  const files = await Promise.all(REPORT_FORMATS.map((format) => bundled.renderReport(document, format, rc)));
  // The first two bytes tell the kinds apart, in the order of REPORT_FORMATS: a PDF, two ZIP
  // containers and an HTML page.
  expect(files.map((file) => file.toString('latin1', 0, 2))).toEqual(['%P', 'PK', 'PK', '<!']);
});

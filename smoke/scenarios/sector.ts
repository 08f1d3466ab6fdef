/*
 * Compares a company with sector data that the scenario loads itself. The test set goes in first,
 * then a company with a matching activity code has its trial balance analysed, and the id of that
 * run leads to the comparison. The figures are checked through the call and the name of the set
 * once more on the screen.
 */
import { atlasOpenPeriodLines } from '#main/calistirma/samples/atlas-lines.ts';
import { analyzeMizanFile, pickFixture } from '../actions/uploads.ts';
import { SMOKE_SECTOR_DIVISION, SMOKE_SECTOR_NACE, smokeSectorTestFile } from '../fixtures/sector-data.ts';
import { mizanCsv } from '../fixtures/trial-balance.ts';
import { newPeriod, ownCompany, select } from '../scene/company.ts';
import type { Scene } from '../scene/scene.ts';
import { User } from '../user.ts';

const REASON = 'Smoke adımı sonu: test verisi pasife alındı.';

/** Loads the test set; it is out of use again when the scenario ends. */
async function smokeLoadSectorTestSet(scene: Scene) {
  // The file has to be lined up before the upload is called at the end, since that call is given
  // no file of its own.
  pickFixture(scene, 'sektor-verisi-smoke.json', JSON.stringify(smokeSectorTestFile(), null, 2));
  // Registered before the upload, so the set is also retired when a later step fails. It is looked
  // up by its division at that time because its id is not yet known here; if nothing was loaded,
  // nothing is done.
  scene.atEnd(async () => {
    const sets = await scene.call('sektor.veriSetleri', {});
    const own = sets.find(({ naceCode }) => naceCode === SMOKE_SECTOR_DIVISION);
    if (own) await scene.call('sektor.veriPasifeAl', { id: own.id, version: own.version, reason: REASON });
  });
  return scene.call('sektor.veriYukle', {});
}

async function smokeSectorCompany(scene: Scene) {
  const companyId = await ownCompany(scene, {
    code: 'SKT',
    name: 'Sektör Kıyası Smoke A.Ş.',
    groupRole: 'bagli',
    naceCode: SMOKE_SECTOR_NACE,
  });
  const periodId = await newPeriod(scene, companyId, 2025);
  const { run } = await analyzeMizanFile(
    scene,
    { companyId, periodId },
    'atlas-mizan-2025-sektor-a.csv',
    mizanCsv(atlasOpenPeriodLines()),
    'Smoke testi: uyarılar incelendi',
  );
  return { companyId, periodId, runId: run.id };
}

/** A company stands among the firms of its sector, whose data a user has loaded. */
export async function sektorKiyasi(scene: Scene): Promise<void> {
  const loaded = await smokeLoadSectorTestSet(scene);
  // The counts are compared as a whole, so the file's name is taken off first. The empty default
  // gives the property a place even where the result has none.
  const { fileName: _, ...counts } = { fileName: '', ...loaded };
  scene.check('yüklenen set', counts, { status: 'ok', added: 1, replaced: 0, skipped: 0 });
  const { companyId, periodId, runId } = await smokeSectorCompany(scene);
  const { state, setLabel, rows } = await scene.call('sektor.kiyas', { runId });
  scene.check('sektör verisi', state, 'var');
  scene.check('bulunan set', setLabel, 'TCMB Sektör Bilançoları 2024, NACE 99, tüm ölçekler');
  // A missing row yields 'NaN' twice and an undefined assessment, so the check fails with a
  // readable difference instead of throwing. Four decimals keep the comparison free of
  // floating-point tails.
  const of = (code: string) => {
    const row = rows.find((one) => one.code === code);
    return [Number(row?.firm.value).toFixed(4), Number(row?.deviation.value).toFixed(4), row?.assessment];
  };
  // 18.420.000 / 12.970.000 lies between the quartiles; 7.000.000 of receivables are 91 days of sales of 28.000.000.
  scene.check('cari oran', of('CARI_ORAN'), ['1.4202', '0.0702', 'notr']);
  // 7.000.000 / 28.000.000 × 365 = 91,25 days. The deviations fit reference values of 45 days here
  // and 1,35 for the ratio above: 91,25 - 46,25 and 1,4202 - 0,0702.
  scene.check('tahsil süresi', of('DSO'), ['91.2500', '46.2500', 'olumsuz']);
  // The call above needed only the run's id; the screen goes by the selected company and period.
  await select(scene, companyId, periodId);
  const user = new User(scene.stage.window);
  await user.opens('/analiz/sektor-kiyas');
  await scene.shows('ekrandaki set', user.sees('TCMB Sektör Bilançoları 2024, NACE 99'));
}

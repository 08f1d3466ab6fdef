/*
 * Starts a second core with its own data folder inside the scenario's data folder, resets it and
 * looks at both sides. Before the reset, the second must list its own company and not the
 * neighbour's. Afterwards it must refuse to write, while the running program still can.
 */
import { existsSync, mkdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { computeDataPaths } from '#main/runtime/data-paths.ts';
import type { ResetRestart } from '#main/start/closing.ts';
import { call } from '../call.ts';
import { newPeriod, ownCompany } from '../scene/company.ts';
import type { Scene } from '../scene/scene.ts';
import { geciciCekirdek } from '../scene/second-core.ts';
import { createSmokeOwnerAndCompany } from '../set-up.ts';

/** A program that is reset to its factory state leaves another one on the same computer alone. */
export async function ikinciCekirdek(scene: Scene): Promise<void> {
  const root = join(scene.stage.dataDir, 'ikinci-cekirdek');
  const paths = computeDataPaths(root, join(root, 'Veriler'));
  // The restart is only recorded here, not carried out, so the scenario can look at the token file
  // that the reset left for it.
  const restarts: ResetRestart[] = [];
  mkdirSync(paths.dataDir, { recursive: true });
  scene.atEnd(() => rmSync(root, { recursive: true }));
  const second = geciciCekirdek(scene, paths, {
    paths,
    appDataDir: root,
    override: paths.dataDir,
    korunanYollar: [scene.stage.shell.documentsDir],
    yenidenBaslat: (reset) => void restarts.push(reset),
  });
  scene.atEnd(() => second.close(0));

  const { password } = await createSmokeOwnerAndCompany(second);
  const here = await ownCompany(scene, { name: 'Komşu Program A.Ş.' });
  // The neighbour's company was made just before in the running program. If the two shared data,
  // its code would stand here beside SMK.
  const companies = await call(second, 'Şirketler okunamadı', 'companies.list', {});
  scene.check(
    'şirketleri kendinindir',
    companies.map(({ code }) => code),
    ['SMK'],
  );

  await call(second, 'Sıfırlama başlamadı', 'fabrikaSifirla.baslat', {
    password,
    confirm: 'SIFIRLA',
    yedekAl: false,
    yedekKlasoru: null,
    bulutOnay: false,
  });
  scene.check(
    'yeniden başlatma belirteçleri',
    restarts.map(({ tokenFile }) => existsSync(tokenFile)),
    [true],
  );
  // Dispatched directly because a refusal is the expected answer and its details are wanted.
  const write = await second.router.dispatch('kur.manualEntry', {
    rateDate: '2025-06-02',
    currency: 'USD',
    forexSelling: '39,5',
  });
  // A write that went through would put true in place of the details, and the comparison would
  // fail.
  scene.check('sıfırlanan program yazmaz', write.ok || write.error.details, { yazmaKapali: true });
  // The reset must not have closed the first program as well: its company, which had no period
  // until now, gets one, hence the count of 1.
  await newPeriod(scene, here, 2025);
  scene.check('çalışan program yazar', (await scene.call('periods.list', { companyId: here })).length, 1);
}

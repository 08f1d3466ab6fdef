/*
 * Follows tax plates in PDF form from where they are found to the activity code on a company's
 * card. In one scenario a local HTTP server plays the tax office: the plate window loads its
 * pages, each download ends as captured or refused, and the user approves what was captured. In
 * the other, a folder of PDFs is matched against a scanned accounting folder and the companies,
 * then confirmed through service calls. Both first create a company with the sample plate's tax
 * number, since that number links a plate to its owner.
 */
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { levhaOturumKaydi } from '#main/belge/levha/window-record.ts';
import { setKaynakTestHooks } from '#main/kaynak/runtime.ts';
import { writeFiles, zirveFixtureServer } from '#main/testing/sql/data-files.ts';
import { ZIRVE_FIRMA_A, zirveFixtureKur } from '../fixtures/program-folder.ts';
import { sahteSunucu } from '../fixtures/tax-office.ts';
import { SMOKE_LEVHA, smokeLevhaLines } from '../fixtures/tax-plate.ts';
import { buildTextPdf } from '../fixtures/text-pdf.ts';
import { fakeAccountingServer } from '../scene/accounting-server.ts';
import { ownCompany } from '../scene/company.ts';
import { fakeNetwork } from '../scene/network.ts';
import type { Scene } from '../scene/scene.ts';
import { until } from '../scene/until.ts';
import { User } from '../user.ts';

const LOOPBACK = '127.0.0.1';
const DIALOG = '[role="dialog"]';

/** Opens the plate window on a site of this computer, as if it were the tax office's; gives its page. */
async function openPortal(scene: Scene, port: number) {
  const { core } = scene.stage;
  const record = levhaOturumKaydi(core.router);
  const { user } = await scene.call('auth.status', {});
  // Registered before the hooks are set and the window opens, so a failure further down still
  // clears the window, its table, its refusals and the hooks.
  scene.atEnd(async () => {
    await scene.call('levhaOturum.kapat', {});
    await scene.call('levhaOturum.tabloyuTemizle', {});
    await scene.call('levhaOturum.redleriTemizle', {});
    record.kancalar = {};
  });
  record.kancalar = {
    ekIzin: { yerelAlan: LOOPBACK },
    pencere: { url: `http://${LOOPBACK}:${port}/`, show: false },
  };
  fakeNetwork(scene, async () => new Response('', { status: 404 }));
  await scene.call('levhaOturum.ac', {});
  const page = record.acikSayfa(user?.id ?? '');
  if (!page) throw new Error('Levha penceresi açılmadı.');
  return page;
}

/** What the user downloads from the tax office becomes the activity code on his company's card; nothing else gets in. */
export async function vergiLevhalari(scene: Scene): Promise<void> {
  const companyId = await ownCompany(scene, { name: 'Levhalı Yazılım A.Ş.', taxNo: SMOKE_LEVHA.vkn });
  const { sunucu, istekler } = sahteSunucu(buildTextPdf(smokeLevhaLines()));
  // Port 0 lets the system pick a free port, known only once listening has begun; hence the wait
  // before the address is read.
  await new Promise<void>((listening) => sunucu.listen(0, LOOPBACK, listening));
  // close() alone would wait for connections that the browser still keeps open.
  scene.atEnd(() => {
    sunucu.closeAllConnections();
    sunucu.close();
  });
  const { port } = sunucu.address() as AddressInfo;
  const page = await openPortal(scene, port);
  const portal = new User(page);
  /** While a page is loading, none can be asked. */
  const here = (host: string) =>
    until(() =>
      page
        .run<boolean>(`location.hostname === '${host}' && document.readyState === 'complete'`)
        .catch(() => false),
    );

  // Counts finished downloads over the whole scenario. Each must raise captured plus refused by
  // one: after the fifth, 1 + 4 = 5. Waiting for that keeps the next link from being pressed while
  // a download is undecided.
  let ended = 0;
  const download = async (begin: Promise<unknown>) => {
    await begin;
    ended++;
    await until(async () => {
      const { yakalanan, reddedilen } = await scene.call('levhaOturum.durum', {});
      return yakalanan + reddedilen.length === ended;
    });
  };
  await here(LOOPBACK);
  for (const link of ['Vergi levhasını indir', 'Sahte PDF', 'HTML indir', 'Vergi levhasını indir'])
    await download(portal.presses(link, 'body'));
  await portal.presses('Dış alana git', 'body');
  await here('localhost');
  // The relative path resolves against localhost, where the page stands by now, so this file comes
  // from a host that is not permitted.
  await download(page.run(`location.assign('/dis.pdf')`));

  const { kalemler } = await scene.call('levhaOturum.tablo', {});
  scene.check(
    'alınan levha',
    kalemler.map(({ dosyaAdi, vkn, hedef, oneri }) => [dosyaAdi, vkn, hedef?.companyId, oneri?.code]),
    [['vergi-levhasi.pdf', SMOKE_LEVHA.vkn, companyId, '62.01.01']],
  );
  const { reddedilen } = await scene.call('levhaOturum.durum', {});
  // Refusals come newest first; reversed, they follow the order of the downloads. The plate link
  // was pressed twice so that its second file is refused as a duplicate.
  scene.check(
    'alınmayan indirmeler',
    reddedilen.map(({ dosyaAdi, neden }) => `${dosyaAdi}: ${neden}`).reverse(),
    [
      'sahte.pdf: Dosyanın içeriği PDF değil (sunucu PDF dese de imza tutmadı); alınmadı.',
      'giris.html: Dosya bir PDF olmadığı için alınmadı; yalnız PDF kabul edilir.',
      'vergi-levhasi.pdf: Bu levha zaten eklenmişti; ikinci kez eklenmedi.',
      'dis.pdf: Dosya izinli GİB / e-Devlet alanlarının dışından geldiği için alınmadı (localhost).',
    ],
  );
  // The port changes from run to run and browsers ask for a favicon by themselves, so both are
  // taken out. dis.pdf is listed although it was refused: its request does reach the server.
  scene.check(
    'sunucuya ulaşan istekler',
    istekler
      .filter((request) => !request.endsWith('/favicon.ico'))
      .map((request) => request.replace(`:${port}`, '')),
    [
      ...['/', '/levha.pdf', '/sahte.pdf', '/giris.html', '/levha.pdf'].map((path) => LOOPBACK + path),
      ...['/dis.html', '/dis.pdf'].map((path) => `localhost${path}`),
    ],
  );

  const user = new User(scene.stage.window);
  await user.opens('/veri/sirketler');
  await user.presses('Vergi levhaları');
  await user.presses('Seçilenleri onayla', DIALOG);
  await scene.shows('onay', user.sees('1 şirketin kartına NACE kodu yazıldı.', DIALOG));
  await user.presses('Kapat', DIALOG);
  const { naceCode, naceSource } = await scene.call('companies.get', { id: companyId });
  scene.check(
    'şirket kartı',
    { naceCode, naceSource },
    { naceCode: '62.01.01', naceSource: 'vergi_levhasi' },
  );
}

/** A folder's plates find their owners among the companies and among the firms of an accounting program. */
export async function levhaKlasoru(scene: Scene): Promise<void> {
  const { core, dataDir } = scene.stage;
  const companyId = await ownCompany(scene, { name: 'Klasörden Levha A.Ş.', taxNo: SMOKE_LEVHA.vkn });
  fakeAccountingServer(scene, zirveFixtureServer());
  const parent = join(dataDir, `smoke-${scene.shortName}`);
  const plates = join(parent, 'levhalar');
  writeFiles(plates, {
    'firma.pdf': buildTextPdf(smokeLevhaLines(ZIRVE_FIRMA_A.vkn, '471101')),
    'sirket.pdf': buildTextPdf(smokeLevhaLines()),
    'yabanci.pdf': buildTextPdf(smokeLevhaLines('5555555555')),
  });

  const jobId = scene.jobId('tarama');
  // The hook names the folder that the next choice gives, so it is set here for the accounting
  // folder and again for the plates before they are read.
  setKaynakTestHooks(core.router, { nextPickedFolder: zirveFixtureKur(parent).kok });
  const { tarama } = await scene.call('zirveKls.klasorSec', { jobId });
  const scanId = tarama?.scanId ?? '';
  // Only the data files tell the firms' tax numbers.
  await scene.call('zirveKls.icerikOku', { scanId, jobId });
  setKaynakTestHooks(core.router, { nextPickedFolder: plates });
  const { oturum, kalemler } = await scene.call('zirveKls.levhaKlasoruOku', { scanId, jobId });
  // firma.pdf finds its firm but gets no suggested code, sirket.pdf finds the company and its
  // code, and the number 5555555555 belongs to neither.
  scene.check(
    'levhaların sahipleri',
    kalemler.map(({ dosyaAdi, hedef, oneri }) => [dosyaAdi, hedef?.ad ?? null, oneri?.code ?? null]),
    [
      ['firma.pdf', ZIRVE_FIRMA_A.ad, null],
      ['sirket.pdf', 'Klasörden Levha A.Ş.', '62.01.01'],
      ['yabanci.pdf', null, null],
    ],
  );
  // All three keys are sent, yet one code is written: only sirket.pdf has both a company and a
  // suggestion.
  const { yazilan } = await scene.call('zirveKls.levhaOnayla', {
    oturum: oturum ?? '',
    kalemler: kalemler.map(({ key }) => ({ key })),
  });
  const { naceCode } = await scene.call('companies.get', { id: companyId });
  scene.check('yazılan kod', [yazilan, naceCode], [1, '62.01.01']);
}

/*
 * Lets the user pick a program folder, reads its files and hands the chosen firms to the panels
 * for analysis and SGK work. The picked folder yields a scan id, and the query by that id delivers
 * the firms and counts that the rest of the page is drawn from. Reading the contents doesn't
 * return the new state here; the query is fetched again afterwards, whether the pass succeeded or
 * failed. Only the scan id and the keys of the chosen firms are held as state.
 */
import { useState } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { CheckField } from '#kit/fields/controlled-fields.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifyError } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { Ayrinti } from '#kit/page/ayrinti.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import type { KlasorTaramasi } from '#shared/contracts/kaynak/klasor.ts';
import { formatFileSize } from '#shared/text/display.ts';
import { call } from '../../../app/api/call.ts';
import { useApiQuery } from '../../../app/api/hooks.ts';
import { LocalDbGerekli } from '../araclar/localdb-gerekli.tsx';
import { KaynakJobPanel } from '../kaynak-job-panel.tsx';
import { ZirveLevhaPaneli } from '../levha/zirve-levha-paneli.tsx';
import { ISLEM_SURUYOR, useKaynakJob } from '../use-kaynak-job.ts';
import { ZirveDegerlendirmeKutusu } from '../zirve-degerlendirme-kutusu.tsx';
import { ZirveAnalizPaneli, ZirveKuyrugu } from './panel/analiz-paneli.tsx';
import { FirmaTablosu } from './panel/firma-tablosu.tsx';
import { ZirveSgkPaneli } from './panel/sgk-paneli.tsx';

/** Scans a Zirve folder and works on the firms that its files name. */
export function ZirveKlasorPaneli() {
  // One job serves both picking and reading, so while it is active its progress panel shows and
  // the buttons sharing `action` are held back.
  const job = useKaynakJob();
  // Empty until a folder has been picked, which also keeps the query below switched off.
  const [scanId, setScanId] = useState('');
  // Holds keys and not firms, so that a refetch after reading brings the new facts of the same
  // firms.
  const [chosen, setChosen] = useState<readonly string[]>([]);
  const {
    data: scan,
    error,
    refetch,
  } = useApiQuery('zirveKls.tarama', { scanId }, { enabled: scanId !== '' });

  async function pick() {
    const { tarama } = await job.run('zk-tara', (jobId) => call('zirveKls.klasorSec', { jobId }));
    // Without a scan in the answer, the present folder and its choice stay as they are.
    if (!tarama) return;
    setScanId(tarama.scanId);
    // The keys belong to the former scan, and a new one may give them to other firms or not have
    // them.
    setChosen([]);
  }
  /** Also a pass that failed or was cancelled has read some files. */
  const icerikOku = (yenidenOku: boolean) =>
    job
      .run('zk-oku', (jobId) => call('zirveKls.icerikOku', { scanId, jobId, yenidenOku }))
      .catch(notifyError)
      .then(() => refetch());

  // Shared by the three buttons. Which of them appear follows from the counts: 12 waiting and none
  // read offers the first reading, 7 waiting and 5 read offers the rest, and none waiting with 2
  // unreadable offers to read again.
  const action = {
    permission: 'import',
    module: 'analiz',
    disabledReason: job.active ? ISLEM_SURUYOR : null,
  } as const;
  // Comes out in the order of the scan, not of the ticking, and a key that the scan no longer has
  // drops out. The box for all firms compares this length with the scan's.
  const firms = scan?.firmalar.filter(({ key }) => chosen.includes(key)) ?? [];
  // The SGK and tax plate panels carry the scan id in their key, so another folder mounts them
  // anew without the state of the former one. The “levha” prefix keeps the two sibling keys apart.
  // ZirveKuyrugu depends on no scan and is there from the start.
  return (
    <div className="grid grid-cols-1 gap-4">
      <Card
        title="Zirve veri klasörü"
        description="Klasör yalnız okunur; firmalar ve yıllar veri dosyalarının geçici, salt okunur kopyalarından bulunur."
      >
        <div className="grid grid-cols-1 gap-3">
          <LocalDbGerekli baglam="Program klasöründen firma okuma" />
          <div className="flex flex-wrap gap-2">
            <ActionButton
              {...action}
              variant={scan ? 'outline' : 'default'}
              onClick={() => pick().catch(notifyError)}
            >
              {scan ? 'Başka klasör seç' : 'Zirve klasörünü seç'}
            </ActionButton>
            {scan && scan.bekleyen > 0 && (
              <ActionButton {...action} onClick={() => icerikOku(false)}>
                {scan.okunan ? 'Kalanları oku' : 'Firma bilgilerini oku'}
              </ActionButton>
            )}
            {scan && !scan.bekleyen && scan.okunamayan > 0 && (
              <ActionButton {...action} variant="outline" onClick={() => icerikOku(true)}>
                Yeniden oku
              </ActionButton>
            )}
          </div>
          <KaynakJobPanel jobId={job.jobId} active={job.active} title="Zirve klasörü okunuyor" />
          <QueryErrorNotice error={error} what="Klasör taraması" onRetry={refetch} />
          {scan && <ScanFacts scan={scan} />}
          {scan && scan.firmalar.length > 0 && (
            <>
              <CheckField
                label="Tüm firmaları seç"
                checked={firms.length === scan.firmalar.length}
                onChange={(on) => setChosen(on ? scan.firmalar.map(({ key }) => key) : [])}
              />
              <FirmaTablosu firms={scan.firmalar} chosen={chosen} onChange={setChosen} />
            </>
          )}
        </div>
      </Card>
      {scan && scan.firmalar.length > 0 && <ZirveAnalizPaneli scanId={scanId} firms={firms} />}
      <ZirveKuyrugu />
      {scan && scan.firmalar.length > 0 && <ZirveSgkPaneli key={scanId} scanId={scanId} firms={firms} />}
      {scan && <ZirveLevhaPaneli key={`levha ${scanId}`} scanId={scanId} />}
    </div>
  );
}

/**
 * Sums up the scan in a status line, which screen readers announce when its counts change.
 */
function ScanFacts({ scan }: { scan: KlasorTaramasi }) {
  const { klasorAdi, kokNotu, adayDosya, toplamBayt, okunan, okunamayan, atlanan, bekleyen, sinirNedeni } =
    scan;
  // Entries without a reason would give an empty second column; if none has one, the details are
  // left out.
  const problems = scan.sorunluDosyalar.filter(({ neden }) => neden);
  return (
    <>
      <p role="status" className="text-muted text-sm">
        “{klasorAdi}”: {adayDosya} aday dosya ({formatFileSize(toplamBayt)}); {okunan} okundu, {okunamayan}{' '}
        okunamadı, {atlanan} atlandı, {bekleyen} bekliyor. {kokNotu} {sinirNedeni}
      </p>
      <ZirveDegerlendirmeKutusu degerlendirme={scan.degerlendirme} />
      {problems.length > 0 && (
        <Ayrinti baslik="Okunamayan dosyalar">
          <PlainTable caption="Okunamayan dosyalar" headers={['Dosya', 'Neden']}>
            {problems.map(({ id, yol, neden }) => (
              <tr key={id}>
                <th scope="row" className="break-all">
                  {yol}
                </th>
                <td>{neden}</td>
              </tr>
            ))}
          </PlainTable>
        </Ayrinti>
      )}
    </>
  );
}

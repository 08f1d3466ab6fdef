/*
 * Turns an accounting program's folder into firm-years the user can pick, import and try again,
 * and hands the window the contents, reasons and action for its steps. A scan gives an id, the id
 * gives the firm list, and that list together with the selection feeds the import. The import's
 * outcome is kept in state, because the third step draws it and a retry picks its rows from it.
 * The list is read again after a scan, after reading ahead and after an import, so it follows what
 * the main side knows.
 */
import { useEffect, useMemo, useRef, useState } from 'react';
import { notifyInfo, notifySuccess } from '#kit/messages/toasts.ts';
import { usePermission } from '#kit/session/permission.ts';
import type { KlasorTaramasi, KunyeListesi } from '#shared/contracts/kaynak/klasor.ts';
import { call } from '../../../app/api/call.ts';
import { KaynakJobPanel } from '../kaynak-job-panel.tsx';
import { applyProgramKlasoru, type Ilerleme } from '../klasor/aktarim/apply.ts';
import { KlasorIlerlemePaneli } from '../klasor/aktarim/ilerleme-paneli.tsx';
import { KlasorSonuclari } from '../klasor/aktarim/klasor-sonuclari.tsx';
import {
  type KlasorSonucu,
  oncekiBilgileri,
  sonuclariBirlestir,
  sonucOzeti,
  type YenidenDeneme,
  yenidenDenemeSecimi,
} from '../klasor/aktarim/results.ts';
import type { OnCorrected } from '../klasor/secim/firma-satiri.tsx';
import { KlasorKaynagi } from '../klasor/secim/klasor-kaynagi.tsx';
import { KlasorListesi } from '../klasor/secim/klasor-listesi.tsx';
import { vknBirlestir } from '../klasor/secim/merge.ts';
import { BOS_SECENEKLER, type Secim, secimEngeli, secimSayilari } from '../klasor/secim/selection.ts';
import type { Flow, Host } from './flow.ts';
import { useRefreshAfterAdding } from './refresh.ts';

/**
 * Bounds the passes of reading ahead, so that a count that falls only a little each time still
 * comes to an end.
 */
const MOST_PASSES = 40;

function outcomeSentence({ satirlar }: KlasorSonucu): string {
  const { firma, dolu, bos, uyarili, hatali, atlanmis } = sonucOzeti(satirlar);
  return `${firma} firma işlendi; ${dolu} firma-yıl dolu, ${bos} boş (yevmiye yok), ${uyarili} uyarılı, ${hatali} hatalı / yarım, ${atlanmis} atlandı.`;
}

/** The firms and years of an accounting program's folder. */
export function useFolderFlow({ job, busy, createReason, attempt }: Host): Flow {
  const { reasonFor } = usePermission();
  const refresh = useRefreshAfterAdding();
  const [tarama, setTarama] = useState<KlasorTaramasi | null>(null);
  const [kunye, setKunye] = useState<KunyeListesi | null>(null);
  const [secim, setSecim] = useState<Secim>({});
  const [secenekler, setSecenekler] = useState(BOS_SECENEKLER);
  // Null means that no import is running; the firm list is hidden for as long as this is set.
  const [ilerleme, setIlerleme] = useState<Ilerleme | null>(null);
  const [sonuc, setSonuc] = useState<KlasorSonucu | null>(null);
  const [durduruluyor, setDurduruluyor] = useState(false);
  // A ref and not state: a running import keeps the closure of the render it began in, and would
  // not see a later state value.
  const durdur = useRef(false);
  // Keyed on the list alone, so choosing firms or progress ticks don't merge the rows again.
  const rows = useMemo(() => vknBirlestir(kunye?.satirlar ?? []), [kunye]);
  // An import ends with its window.
  useEffect(
    () => () => {
      durdur.current = true;
    },
    [],
  );

  // Takes the id as an argument, because right after a scan the state in this closure still holds
  // the former folder.
  const readFirms = async (scanId: string) =>
    setKunye(await job.run('pk-kunye', (jobId) => call('zirveKls.kunyeOku', { scanId, jobId })));

  async function klasorSec() {
    const { tarama: scan } = await job.run('pk-tara', (jobId) => call('zirveKls.klasorSec', { jobId }));
    // Without a scan the former folder, its list and its selection all stay as they were.
    if (!scan) return;
    setTarama(scan);
    setKunye(null);
    setSecim({});
    setSecenekler(BOS_SECENEKLER);
    await readFirms(scan.scanId);
  }

  // Reads contents pass by pass until nothing is pending, a pass makes no headway or the bound is
  // reached, and then loads the firm list once.
  async function klasorIcerikOku({ scanId, bekleyen }: KlasorTaramasi) {
    for (let pass = 0, pending = bekleyen; pass < MOST_PASSES && pending > 0; pass++) {
      const scan = await job.run('pk-oku', (jobId) =>
        call('zirveKls.icerikOku', { scanId, jobId, yenidenOku: false }),
      );
      setTarama(scan);
      // With 50 pending, a pass that leaves 30 goes on; if the next also leaves 30, the loop ends
      // here instead of repeating the same work.
      if (scan.bekleyen >= pending) break;
      pending = scan.bekleyen;
    }
    await readFirms(scanId);
  }

  // Puts one corrected row into the loaded list by its key and counts the unreadable rows anew,
  // without another call. A list that is gone meanwhile stays null.
  const takeCorrection: OnCorrected = ({ satir, degerlendirme }) =>
    setKunye((list) => {
      const satirlar = list?.satirlar.map((row) => (row.key === satir.key ? satir : row)) ?? [];
      return (
        list && {
          ...list,
          satirlar,
          degerlendirme,
          okunamayan: satirlar.filter(({ durum }) => durum === 'okunamadi').length,
        }
      );
    });

  // Without an argument it imports the user's selection; with one, only the keys of the earlier
  // outcome that the retry names. The window refreshes the other lists after a first import, but a
  // retry doesn't pass through there and does it itself.
  async function runKlasor(retry?: YenidenDeneme) {
    if (!tarama) return;
    // A stop of the previous run would otherwise also halt this one.
    durdur.current = false;
    setIlerleme({ tamamlanan: 0, toplam: 0, adim: 'Başlıyor' });
    const earlier = sonuc?.satirlar ?? [];
    try {
      const result = await applyProgramKlasoru({
        scanId: tarama.scanId,
        satirlar: rows,
        secim: retry ? yenidenDenemeSecimi(earlier, retry.anahtarlar) : secim,
        secenekler: retry
          ? { ...secenekler, guncelle: false, analizGerekcesi: retry.ortakGerekce }
          : secenekler,
        runJob: job.run,
        onIlerleme: setIlerleme,
        // Passed as a function so that the import asks again while it runs and notices a stop
        // pressed in between.
        durdurulsunMu: () => durdur.current,
        ...(retry && { oncekiler: oncekiBilgileri(earlier), yilGerekceleri: retry.yilGerekceleri }),
      });
      // A retry covers only some rows, so it is merged into the earlier outcome; the sentence
      // below then counts the whole import and not just the repeated part.
      const whole = retry && sonuc ? sonuclariBirlestir(sonuc, result) : result;
      setSonuc(whole);
      // Failed rows don't reject the import, they are counted in its result; so the choice of
      // toast depends on these counts.
      const { hatali, kartHatasi } = sonucOzeti(whole.satirlar);
      const notify = hatali || kartHatasi ? notifyInfo : notifySuccess;
      notify(`${retry ? 'Yeniden deneme bitti: ' : ''}${outcomeSentence(whole)}`);
    } finally {
      // Also needed after a failure, or the firm list would stay hidden behind the progress panel.
      setIlerleme(null);
      setDurduruluyor(false);
    }
    // Whoever goes back to the list finds there what has been added.
    await readFirms(tarama.scanId);
  }

  // The ref is what the import asks; the state only lets the panel show that stopping is under
  // way.
  function stop() {
    durdur.current = true;
    setDurduruluyor(true);
  }
  // Used in two steps, since a first import runs on the firms step and a retry on the result step.
  const progress = (title: string) => (
    <>
      <KlasorIlerlemePaneli ilerleme={ilerleme} durduruluyor={durduruluyor} onStop={stop} />
      <KaynakJobPanel jobId={job.jobId} active={job.active} title={title} />
    </>
  );
  const emptyList = rows.length ? null : 'Bu klasörde listelenecek firma bulunamadı.';
  return {
    steps: [
      {
        content: (
          <KlasorKaynagi
            {...{ tarama, kunye, busy, job }}
            onPick={() => attempt(klasorSec)}
            onReadAhead={() => tarama && attempt(() => klasorIcerikOku(tarama))}
          />
        ),
        reason: kunye ? emptyList : 'Program klasörünü seçip tarayın.',
      },
      {
        content: tarama && kunye && (
          <>
            {progress('Firma-yıl işleniyor')}
            {!ilerleme && (
              <KlasorListesi
                {...{ rows, secim, secenekler, createReason }}
                scanId={tarama.scanId}
                yedekOzeti={kunye.yedekOzeti}
                onCorrected={takeCorrection}
                onSecim={setSecim}
                onSecenekler={setSecenekler}
              />
            )}
          </>
        ),
        reason:
          secimEngeli(rows, secim, secenekler) ??
          ((secimSayilari(rows, secim).yeni > 0 && createReason) || reasonFor('import', 'analiz')),
      },
      {
        content: sonuc && (
          <>
            {progress('Firma-yıl kopyası hazırlanıyor')}
            <KlasorSonuclari
              sonuc={sonuc}
              busy={busy}
              onRetry={(retry) => attempt(() => runKlasor(retry).finally(refresh))}
            />
          </>
        ),
        reason: null,
      },
    ],
    applyLabel: 'Seçilenleri aktar',
    apply: () => runKlasor(),
    dirty: Object.values(secim).some(({ secili }) => secili),
    added: sonuc,
    needsTrialBalance: false,
  };
}

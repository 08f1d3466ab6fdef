/*
 * Runs the installation of LocalDB and, if wanted, go-sqlcmd, and keeps the state that the warning
 * and the dialog draw. `ac` opens the dialog in the phase `onay`, `kur` moves it through
 * `calisiyor` to `bitti`, and `kapat` closes it unless a run is under way. The tools panel uses
 * only the two exported calls and keeps its own state.
 */
import { useState } from 'react';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { type InstallableTool, isPinned, TOOL_INSTALL_CONFIRM } from '#shared/contracts/kaynak/araclar.ts';
import { call } from '../../../app/api/call.ts';
import { useApiQuery } from '../../../app/api/hooks.ts';
import { type KaynakJob, useKaynakJob } from '../use-kaynak-job.ts';
import { eksikAraclar } from './missing-tools.ts';

interface InstallResult {
  tool: InstallableTool;
  ok: boolean;
  message: string;
  sayfaOner: boolean;
}

/**
 * Sends the confirmation word itself, so a caller must have obtained the user's agreement first.
 * Consent is passed on for LocalDB alone.
 */
export const installTool = (job: KaynakJob, tool: InstallableTool, consent: boolean) =>
  job.run(`kur-${tool}`, (jobId) =>
    call('kaynak.aracKur', {
      tool,
      confirm: TOOL_INSTALL_CONFIRM,
      lisansKabul: tool === 'localdb' && consent,
      jobId,
    }),
  );

export const sayfaAc = (): void => void call('kaynak.aracSayfasiAc', {}).catch(notifyError);

/** The install dialog of a flow that can't go on without LocalDB. */
export function useLocalDbKurulum() {
  const status = useApiQuery('kaynak.araclar', {});
  const job = useKaynakJob();
  const [acik, setAcik] = useState(false);
  const [faz, setFaz] = useState<'onay' | 'calisiyor' | 'bitti'>('onay');
  const [lisansKabul, setLisansKabul] = useState(false);
  const [sqlcmdDahil, setSqlcmdDahil] = useState(true);
  const [sonuclar, setSonuclar] = useState<readonly InstallResult[]>([]);
  const [aktifArac, setAktifArac] = useState<string | null>(null);
  // Compares with false, so a status still loading or failed doesn't count as missing and no
  // warning flashes up.
  const eksik = status.data?.localdb.installed === false;
  // Always includes go-sqlcmd if it is missing, so its row and checkbox stay visible after
  // unticking.
  const satirlar = status.data ? eksikAraclar(status.data) : [];

  // Never rejects: an exception becomes a failed result with a message, so `kur` always reaches
  // its final phase.
  async function attempt(tool: InstallableTool): Promise<InstallResult> {
    try {
      return { tool, ...(await installTool(job, tool, lisansKabul)) };
    } catch (error) {
      notifyError(error);
      const message = (error instanceof Error && error.message) || 'Kurulum tamamlanamadı.';
      return { tool, ok: false, message, sayfaOner: tool === 'localdb' };
    }
  }

  async function kur(onDone?: () => void): Promise<void> {
    // Repeats the button's condition, so no call is made without the licence consent while LocalDB
    // is missing.
    if (!status.data || (eksik && !lisansKabul)) return;
    setSonuclar([]);
    setFaz('calisiyor');
    const results: InstallResult[] = [];
    for (const { tool, title } of eksikAraclar(status.data, sqlcmdDahil).filter(isPinned)) {
      setAktifArac(title);
      const result = await attempt(tool);
      results.push(result);
      // LocalDB comes first, and its failure ends the run before go-sqlcmd is downloaded.
      if (tool === 'localdb' && !result.ok) break;
    }
    setSonuclar(results);
    setAktifArac(null);
    setFaz('bitti');
    // Refetched after the phase is set: the dialog already shows its verdict when the warning
    // disappears.
    await status.refetch();
    if (results.some(({ ok }) => !ok)) return;
    notifySuccess('Kurulum tamamlandı; LocalDB kullanıma hazır.');
    onDone?.();
  }

  return {
    status,
    job,
    eksik,
    acik,
    faz,
    sonuclar,
    aktifArac,
    lisansKabul,
    setLisansKabul,
    sqlcmdDahil,
    setSqlcmdDahil,
    kur,
    sayfaAc,
    satirlar,
    /** This build downloads no LocalDB: the user installs it. */
    elle: satirlar.some((row) => row.tool === 'localdb' && !isPinned(row)),
    ac() {
      setSonuclar([]);
      setFaz('onay');
      setAcik(true);
    },
    // A run can't be cancelled by closing; the request is simply ignored.
    kapat() {
      if (faz !== 'calisiyor') setAcik(false);
    },
  };
}

export type LocalDbKurulum = ReturnType<typeof useLocalDbKurulum>;

/*
 * Shows one LocalDB installation from consent through progress to verdict, drawn entirely from the
 * state that the `kurulum` hook result carries. The phase `faz` picks the body: `onay` lists the
 * missing tools with their checkboxes, `calisiyor` names the tool being installed, `bitti` prints
 * each result. The footer follows the same state and calls back into the hook to install, retry,
 * recheck or close. In manual mode (`elle`) the install button gives way to a recheck.
 */
import { CheckField } from '#kit/fields/controlled-fields.tsx';
import { Button } from '#kit/primitives/button.tsx';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#kit/primitives/dialog.tsx';
import { isPinned } from '#shared/contracts/kaynak/araclar.ts';
import { KaynakJobPanel } from '../kaynak-job-panel.tsx';
import { KaynakSatiri } from './download-rows.tsx';
import { LICENSE_CONSENT } from './missing-tools.ts';
import type { LocalDbKurulum } from './use-localdb-kurulum.ts';

interface Props {
  /**
   * Comes from the caller, which must hand over the same hook result that its own warning uses; a
   * second hook call would have separate state and never open this dialog.
   */
  kurulum: LocalDbKurulum;
}

/**
 * Every way of closing goes through `kurulum.kapat`, which ignores the request while an install
 * runs, so the dialog can't vanish before its verdict. The install button needs the licence tick
 * just when LocalDB itself is missing: with only go-sqlcmd left to install, it is enabled at once.
 */
export function InstallDialog({ kurulum }: Props) {
  const { faz, job, elle, sonuclar } = kurulum;
  // Set only in the `bitti` phase, because both opening and starting a run empty `sonuclar`. It
  // turns the verdict red, relabels the button as a retry and, through `sayfaOner`, offers the
  // Microsoft page.
  const failed = sonuclar.find(({ ok }) => !ok);
  return (
    <Dialog open={kurulum.acik} onOpenChange={kurulum.kapat}>
      <DialogContent showCloseButton={false}>
        <DialogHeader>
          <DialogTitle>LocalDB kurulumu</DialogTitle>
          <DialogDescription>
            {elle
              ? 'Bu sürüm LocalDB’yi kendisi indirmez; aşağıdaki adımlarla siz kurarsınız.'
              : 'Dosyalar yalnız siz onay verince indirilir ve doğrulanmadan çalıştırılmaz.'}
          </DialogDescription>
        </DialogHeader>
        {faz === 'onay' && <Consent kurulum={kurulum} />}
        {faz === 'calisiyor' && <p role="status">{kurulum.aktifArac} kuruluyor…</p>}
        <KaynakJobPanel jobId={job.jobId} active={job.active} title="Araç kurulumu" />
        {faz === 'bitti' && (
          <div role="status" className="grid gap-2">
            <p className={failed ? 'font-medium text-danger' : 'font-medium text-success'}>
              {failed
                ? 'Kurulum tamamlanamadı. Nedeni aşağıda yazıyor; yeniden deneyebilir ya da Microsoft sayfasından elle kurabilirsiniz.'
                : 'Kurulum tamamlandı. Kaldığınız işe dönüp devam edebilirsiniz.'}
            </p>
            {sonuclar.map(({ tool, message }) => (
              <p key={tool} className="wrap-anywhere text-sm">
                {message}
              </p>
            ))}
          </div>
        )}
        <DialogFooter>
          {(elle || failed?.sayfaOner) && (
            <Button variant="outline" onClick={kurulum.sayfaAc}>
              Microsoft indirme sayfasını aç
            </Button>
          )}
          <Button variant="outline" disabled={faz === 'calisiyor'} onClick={kurulum.kapat}>
            Kapat
          </Button>
          {elle ? (
            <Button disabled={kurulum.status.isFetching} onClick={() => void kurulum.status.refetch()}>
              Yeniden denetle
            </Button>
          ) : (
            (faz !== 'bitti' || failed) && (
              <Button
                disabled={faz === 'calisiyor' || (kurulum.eksik && !kurulum.lisansKabul)}
                onClick={() => void kurulum.kur()}
              >
                {failed ? 'Yeniden dene' : 'İndir ve kur'}
              </Button>
            )
          )}
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}

/**
 * Checkboxes appear just for pinned rows outside manual mode. LocalDB's box records the licence
 * consent that `kur` insists on, while the other box merely decides whether go-sqlcmd joins the
 * run. In manual mode the first step from the status takes their place.
 */
function Consent({ kurulum }: Props) {
  if (!kurulum.satirlar.length) return <p className="text-success">Eksik araç yok.</p>;
  return (
    <div className="grid gap-4">
      {kurulum.satirlar.map((row) => (
        <div key={row.tool} className="grid gap-2">
          <KaynakSatiri row={row} />
          {isPinned(row) &&
            !kurulum.elle &&
            (row.tool === 'localdb' ? (
              <CheckField
                label={LICENSE_CONSENT}
                checked={kurulum.lisansKabul}
                onChange={kurulum.setLisansKabul}
              />
            ) : (
              <CheckField
                label="go-sqlcmd de kurulsun"
                checked={kurulum.sqlcmdDahil}
                onChange={kurulum.setSqlcmdDahil}
              />
            ))}
        </div>
      ))}
      {kurulum.elle && <p className="wrap-anywhere text-sm">{kurulum.status.data?.steps[0]}</p>}
    </div>
  );
}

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
  kurulum: LocalDbKurulum;
}

export function InstallDialog({ kurulum }: Props) {
  const { faz, job, satirlar, sonuclar } = kurulum;
  const failed = sonuclar.find(({ ok }) => !ok);
  const byHand = satirlar.some((row) => row.tool === 'localdb' && !isPinned(row));
  return (
    <Dialog open={kurulum.acik} onOpenChange={kurulum.kapat}>
      <DialogContent showCloseButton={false}>
        <DialogHeader>
          <DialogTitle>LocalDB kurulumu</DialogTitle>
          <DialogDescription>
            Dosyalar yalnız siz onay verince indirilir ve doğrulanmadan çalıştırılmaz.
          </DialogDescription>
        </DialogHeader>
        {faz === 'onay' && <Consent kurulum={kurulum} byHand={byHand} />}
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
          {(byHand || failed?.sayfaOner) && (
            <Button variant="outline" onClick={kurulum.sayfaAc}>
              Microsoft indirme sayfasını aç
            </Button>
          )}
          <Button variant="outline" disabled={faz === 'calisiyor'} onClick={kurulum.kapat}>
            Kapat
          </Button>
          {byHand ? (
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

function Consent({ kurulum, byHand }: Props & { byHand: boolean }) {
  if (!kurulum.satirlar.length) return <p className="text-success">Eksik araç yok.</p>;
  return (
    <div className="grid gap-4">
      {kurulum.satirlar.map((row) => (
        <div key={row.tool} className="grid gap-2">
          <KaynakSatiri row={row} />
          {!byHand &&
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
      {byHand && <p className="wrap-anywhere text-sm">{kurulum.status.data?.steps[0]}</p>}
    </div>
  );
}

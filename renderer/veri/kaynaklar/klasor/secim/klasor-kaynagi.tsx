/*
 * Shows the first step of importing from a program folder: picking it, following the scan and
 * reading what was found. It holds no state of its own; the parent supplies the scan, the firm
 * list and the job, and the two buttons only call back. The parts appear as their data arrives:
 * the scan brings the summary and the read-ahead button, and the firm list brings the program type
 * and the assessment.
 */
import { Notice } from '#kit/fields/notice.tsx';
import { ActionButton } from '#kit/page/action-button.tsx';
import type { KlasorTaramasi, KunyeListesi } from '#shared/contracts/kaynak/klasor.ts';
import { LocalDbGerekli } from '../../araclar/localdb-gerekli.tsx';
import { KaynakJobPanel } from '../../kaynak-job-panel.tsx';
import { ISLEM_SURUYOR, type KaynakJob } from '../../use-kaynak-job.ts';
import { ZirveDegerlendirmeKutusu } from '../../zirve-degerlendirme-kutusu.tsx';

interface Props {
  /**
   * Null until a folder has been scanned; it also decides whether the first button offers a first
   * folder or another one.
   */
  tarama: KlasorTaramasi | null;
  kunye: KunyeListesi | null;
  busy: boolean;
  job: KaynakJob;
  onPick(): void;
  onReadAhead(): void;
}

/**
 * Names both folders when the root that was used differs from the one picked, so the user is not
 * surprised by a scan of another folder.
 */
function scanSentence({ klasorAdi, secilenKlasorAdi, adayDosya, okunan, bekleyen }: KlasorTaramasi): string {
  const root =
    klasorAdi === secilenKlasorAdi
      ? `“${klasorAdi}” klasörü tarandı`
      : `Seçtiğiniz “${secilenKlasorAdi}” klasörü yerine “${klasorAdi}” klasörü kök alındı ve tarandı`;
  return `${root}: ${adayDosya} veri dosyası adayı. Yıllar klasör ve dosya adlarından alındı; içerik okuması zorunlu değildir (${okunan} dosyanın içeriği okundu, ${bekleyen} bekliyor). Seçtiğiniz firma-yılın verisi aktarım sırasında otomatik okunur.`;
}

/** Picks and scans an accounting program's folder. */
export function KlasorKaynagi({ tarama, kunye, busy, job, onPick, onReadAhead }: Props) {
  // Shared by both buttons, so neither can start while the other's work is running. The const
  // assertion keeps the permission and module as literal types instead of plain strings.
  const action = {
    permission: 'import',
    module: 'analiz',
    variant: 'outline',
    disabledReason: busy ? ISLEM_SURUYOR : null,
  } as const;
  return (
    <div data-klasor-kaynagi className="grid gap-3">
      <LocalDbGerekli baglam="Program klasöründen firma okuma" />
      <Notice>
        Programın klasörünü gösterin (ör. Zirve’nin <code>zirvenet</code> klasörü). Klasör yalnız okunur:
        hiçbir dosya değiştirilmez, silinmez ya da oraya yazılmaz. Program türü klasör yapısından tanınır.
        Şifre ve kullanıcı kodu alanları hiç okunmaz.
      </Notice>
      <div className="flex flex-wrap gap-2">
        <ActionButton {...action} onClick={onPick}>
          {tarama ? 'Başka klasör seç ve tara' : 'Program klasörünü seç ve tara'}
        </ActionButton>
        {tarama && (
          <ActionButton {...action} onClick={onReadAhead}>
            Yıl verilerini önceden oku (isteğe bağlı)
          </ActionButton>
        )}
      </div>
      <KaynakJobPanel jobId={job.jobId} active={job.active} title="Program klasörü okunuyor" />
      {tarama?.kokNotu && (
        <p data-klasor-kok-notu className="text-sm">
          {tarama.kokNotu}
        </p>
      )}
      {tarama && (
        <p data-klasor-ozet role="status" className="text-muted text-sm">
          {scanSentence(tarama)}
        </p>
      )}
      {kunye && (
        <>
          <p data-klasor-program className="text-sm">
            Program türü: <strong>{kunye.program.etiket}</strong> — {kunye.program.gerekce}
          </p>
          {kunye.program.mesaj && <Notice tone="warning">{kunye.program.mesaj}</Notice>}
          <div data-testid="klasor-degerlendirme">
            <ZirveDegerlendirmeKutusu degerlendirme={kunye.degerlendirme} />
          </div>
        </>
      )}
    </div>
  );
}

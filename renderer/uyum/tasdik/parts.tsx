/*
 * Holds the pieces that the tasdik screens share: deadline texts, the parameter status badge, the
 * note list and the card of applied thresholds. The card matches the threshold amounts to the
 * parameter entries that came with them and shows a status beside each amount. A threshold with no
 * entry gets a button that leads to the parameter screen with its code filled in.
 */
import { Card } from '#kit/fields/card.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { Figure } from '#kit/figures/figure.tsx';
import { openScreen } from '#kit/page/open-screen.ts';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { Button } from '#kit/primitives/button.tsx';
import type { Teblig49Sonuc } from '#shared/contracts/uyum/teblig49-records.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { formatDate } from '#shared/text/dates.ts';
import { kalanGunMetni, sonGunMetni } from '#shared/uyum/teblig49/deadlines.ts';
import { ESIK_KODLARI } from '#shared/uyum/teblig49/thresholds.ts';

export const CHECK_PATH = '/uyum/tasdik/merkez';
const PARAMETERS = '/uyum/yasal-parametreler';

/**
 * A null date comes back as null, so callers can pass a missing deadline straight through. The
 * remaining days are counted from today at the time of the call.
 */
export const deadlineText = (date: string | null) =>
  date && `${sonGunMetni(date)} (${kalanGunMetni(date, localDateIso(new Date()))})`;

/**
 * Any status not named above the last return gets the warning badge, so an unfamiliar value shows
 * as needing verification and not as approved.
 */
export function ParametreDurumRozeti({ status }: { status: string }) {
  if (status === 'ONAYLI') return <StatusBadge tone="success" label="Onaylı" />;
  if (status === 'YOK') return <StatusBadge tone="danger" label="Defterde yok" />;
  if (status === 'PASIF') return <StatusBadge label="Pasif" />;
  return (
    <StatusBadge
      tone="warning"
      label="Doğrulanmalı"
      description="Yerleşik başlangıç değeridir veya giren kişiden farklı bir yetkili henüz onaylamadı."
    />
  );
}

/**
 * The title doubles as the React key, so titles must be unique within one list.
 */
export const Notlar = ({ notes }: { notes: Teblig49Sonuc['yasalNotlar'] }) => (
  <ul className="grid gap-1.5 text-sm">
    {notes.map(({ baslik, metin }) => (
      <li key={baslik}>
        <strong className="font-medium">{baslik}:</strong> {metin}
      </li>
    ))}
  </ul>
);

/**
 * The keys index both `ESIK_KODLARI` and the `esikler` amounts; `as const` keeps them literal so
 * that both lookups type-check. The order here is the order on the card.
 */
const ROWS = [
  ['tekil', 'Her bir istisna / indirim (md. 4/3-a, 8/3-a)'],
  ['toplam', 'Toplam eşik (md. 4/3-b, c, ç; 8/3-b, c, ç)'],
  ['oto32', 'KVK 32/6-7-8 vergi indirimi (md. 8/3-d)'],
] as const;

export function EsikKarti({ esikler, yil, asOf }: Pick<Teblig49Sonuc, 'esikler' | 'yil' | 'asOf'>) {
  return (
    <Card
      title="Uygulanan eşikler"
      description={`${yil} dönemi · ${formatDate(asOf)} tarihinde yürürlükteki sürüm (Parametreler defteri).`}
      actions={
        <Button
          size="sm"
          variant="outline"
          onClick={() => openScreen(PARAMETERS, { kod: ESIK_KODLARI.tekil })}
        >
          Defterde aç
        </Button>
      }
    >
      <ul className="grid gap-1 text-sm">
        {ROWS.map(([key, label]) => {
          const kod = ESIK_KODLARI[key];
          // `YOK` is filled in here when no entry has the code. That one value drives both the red
          // badge and the add button.
          const status = esikler.parametreler.find(({ code }) => code === kod)?.status ?? 'YOK';
          // The two notices below the list are independent of each other: older thresholds still
          // give a provisional result, while missing codes mean no evaluation can be made.
          return (
            <li key={key} className="flex items-center gap-3">
              <span className="flex-1">{label}</span>
              <Figure value={esikler[key]} />
              <ParametreDurumRozeti status={status} />
              {status === 'YOK' && (
                <Button
                  size="sm"
                  variant="outline"
                  onClick={() => openScreen(PARAMETERS, { kod, yeni: 'evet' })}
                >
                  Ekle
                </Button>
              )}
            </li>
          );
        })}
      </ul>
      {esikler.guncelDegil && (
        <Notice tone="warning">
          Bu dönemin eşikleri defterde henüz yok; en son tanımlı eşikler kullanılır ve sonuç{' '}
          <strong>Geçici</strong> olarak işaretlenir. GİB duyurusundaki tutarı Parametreler’e yeni sürüm
          olarak girin; program tutarı kendisi hesaplamaz.
        </Notice>
      )}
      {esikler.eksikKodlar.length > 0 && (
        <Notice tone="warning">
          Eşik parametresi tanımlı olmadığı için değerlendirme yapılamaz ({esikler.eksikKodlar.join(', ')}).
        </Notice>
      )}
    </Card>
  );
}

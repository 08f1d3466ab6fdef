/*
 * Starts the analysis queue for the chosen firms and shows its rows. The two components don't pass
 * anything to each other: both read the queue's shared state through useZirveKuyrugu, so the first
 * can block a second start while the other shows the progress and the stop button. The form's
 * values stay local until start hands them to the queue, and the screen's data is refreshed once
 * the queue's promise resolves.
 */
import { useState } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { CheckField, SelectField, TextField } from '#kit/fields/controlled-fields.tsx';
import { ActionButton } from '#kit/page/action-button.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { Button } from '#kit/primitives/button.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { PlainTable } from '#kit/table/plain-table.tsx';
import type { KlasorFirmasi } from '#shared/contracts/kaynak/klasor.ts';
import type { BookType } from '#shared/sirket/companies/book-types.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import { DefterTuruAlani } from '../../defter-turu-alani.tsx';
import { useRefreshAfterAdding } from '../../ekle/refresh.ts';
import { KaynakJobPanel } from '../../kaynak-job-panel.tsx';
import { ISLEM_SURUYOR } from '../../use-kaynak-job.ts';
import {
  EN_YENI,
  girdilerOf,
  type KuyrukSatiri,
  kuyruguDurdur,
  useZirveKuyrugu,
  zirveAnalizKuyruguCalistir,
} from './queue.ts';

export const NO_FIRM_CHOSEN = 'Listeden en az bir firma işaretleyin.';

/**
 * Colours the badge by state; its text is the row's current step, so the two can change apart from
 * each other.
 */
const TONES: Readonly<Record<KuyrukSatiri['durum'], Tone>> = {
  bekliyor: 'neutral',
  calisiyor: 'info',
  bitti: 'success',
  hata: 'danger',
  atlandi: 'warning',
};

/** Starts the queue that takes one year of each chosen firm to its analysis. */
export function ZirveAnalizPaneli({ scanId, firms }: { scanId: string; firms: readonly KlasorFirmasi[] }) {
  const { calisiyor } = useZirveKuyrugu();
  const { user } = usePermission();
  const refresh = useRefreshAfterAdding();
  // The empty text stands for the newest year of each firm, not for a missing input.
  const [year, setYear] = useState('');
  const [yeniSirketAc, setYeniSirketAc] = useState(false);
  // Needed as soon as new cards may be opened, because it isn't known here whether a chosen firm's
  // source names its book type.
  const [defterTuru, setDefterTuru] = useState<BookType | null>(null);
  const [reason, setReason] = useState('');
  // Offers the years of all chosen firms, newest first and each once. A year that is null becomes
  // an empty list, which flatMap removes: 2024, null, 2025, 2024 gives 2025, 2024.
  const years = [...new Set(firms.flatMap(({ yillar }) => yillar.flatMap(({ yil }) => yil ?? [])))].sort(
    (a, b) => b - a,
  );
  // Number('') is 0, which falls through to EN_YENI. A reason of blanks is trimmed to nothing and
  // sent as null, so that it doesn't count as accepting the warnings. The user's id goes along
  // because ZirveKuyrugu shows a run just to the one who started it.
  const start = () =>
    zirveAnalizKuyruguCalistir(girdilerOf(firms, Number(year) || EN_YENI), {
      userId: user?.id ?? null,
      scanId,
      yeniSirketAc,
      defterTuru,
      warningReason: reason.trim() || null,
    }).then(refresh);
  // An empty choice is reported first. Otherwise the result is the sentence about the book type or
  // false, and the button turns false into null to be enabled.
  const missing = firms.length
    ? yeniSirketAc && !defterTuru && 'Defter türü kaynakta yazmayan yeni firmalar için bir tür seçin.'
    : NO_FIRM_CHOSEN;
  // A running queue is named as the reason before anything missing from the form. The book type
  // field is shown just while new cards are allowed, the same condition under which it is
  // required.
  return (
    <Card
      title="Mali analiz"
      description="İşaretli firmaların seçilen yılından salt okunur kopya ve mizan alınır, analiz çalıştırılır."
    >
      <div className="grid gap-3">
        <div className="grid grid-cols-[12rem_1fr] gap-3">
          <SelectField
            label="Yıl"
            emptyLabel="En yeni yıl"
            options={years.map((yil) => ({ value: String(yil), label: String(yil) }))}
            value={year}
            onChange={setYear}
          />
          <TextField
            label="Veri uyarılarını kabul etme gerekçesi"
            hint="Boş bırakırsanız uyarılı mizanlar analiz edilmez."
            maxLength={500}
            value={reason}
            onChange={setReason}
          />
        </div>
        <CheckField
          label="Kayıtlı olmayan firmalar için şirket kartı açılsın, arşivdeki kartlar geri alınsın"
          checked={yeniSirketAc}
          onChange={setYeniSirketAc}
        />
        {yeniSirketAc && (
          <DefterTuruAlani
            label="Defter türü kaynakta yazmayan yeni firmaların defteri"
            value={defterTuru}
            onChange={setDefterTuru}
          />
        )}
        <ActionButton
          permission="import"
          module="analiz"
          className="justify-self-start"
          disabledReason={calisiyor ? ISLEM_SURUYOR : missing || null}
          onClick={start}
        >
          Analizi başlat
        </ActionButton>
      </div>
    </Card>
  );
}

/** The last run of the queue, also after the screen was left. */
export function ZirveKuyrugu() {
  // aktifIsKimligi is the job that the progress panel follows; null makes that panel inactive
  // between jobs.
  const { userId, calisiyor, durdurulacak, aktifIsKimligi, satirlar } = useZirveKuyrugu();
  const { user } = usePermission();
  // The queue's state outlives the screen, so the rows are hidden from another user who signs in.
  // Without a user the right side is undefined, which differs from a null userId too, so nothing
  // is shown then either.
  if (!satirlar.length || userId !== user?.id) return null;
  // Stopping is a request: the firm in progress is finished first, and until then the button stays
  // disabled with a text that says so.
  const stop = calisiyor && (
    <Button variant="outline" size="sm" disabled={durdurulacak} onClick={kuyruguDurdur}>
      {durdurulacak ? 'Geçerli firma bitince duracak…' : 'Durdur'}
    </Button>
  );
  // The firm key can serve as the row key because the queue takes one year per firm. A row may
  // have no year, and then shows EMPTY_VALUE.
  return (
    <Card title="Analiz sırası" actions={stop}>
      <KaynakJobPanel
        jobId={aktifIsKimligi}
        active={aktifIsKimligi !== null}
        title="Firma-yıl kopyası hazırlanıyor"
      />
      <PlainTable caption="Analiz sırası" headers={['Firma', 'Yıl', 'Durum', 'Sonuç']}>
        {satirlar.map(({ firmaKey, firmaAd, yil, durum, adim, mesaj }) => (
          <tr key={firmaKey}>
            <th scope="row">{firmaAd}</th>
            <td>{yil ?? EMPTY_VALUE}</td>
            <td>
              <StatusBadge label={adim} tone={TONES[durum]} />
            </td>
            <td>{mesaj}</td>
          </tr>
        ))}
      </PlainTable>
    </Card>
  );
}

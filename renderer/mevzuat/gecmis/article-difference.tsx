/*
 * Draws the difference of one article between two versions: its state, the count of words added
 * and removed, its title, its paragraphs and the notes new to it. The state picks label and tone
 * from a table, and the notes pass through ibareMetni after repeated ones are dropped.
 */
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import type { MaddeFarkDto } from '#shared/contracts/mevzuat/metin.ts';
import { formatDate } from '#shared/text/dates.ts';
import { FarkMetni } from '../kit/fark-metni.tsx';

/**
 * Label and tone stand together, so a state cannot have one without the other.
 */
const DURUM_ADI: Readonly<Record<MaddeFarkDto['durum'], readonly [label: string, tone: Tone]>> = {
  ayni: ['Değişmedi', 'neutral'],
  degisti: ['Değişti', 'info'],
  eklendi: ['Eklendi', 'success'],
  cikarildi: ['Çıkarıldı', 'danger'],
};

/**
 * Absent parts are dropped before joining. A note with only a kind and a law number becomes "Yeni
 * ibare: …, 7000 sayılı belge", with no empty places between commas.
 */
const ibareMetni = ({ turAdi, tarih, kanunNo, yururlukTarihi }: MaddeFarkDto['yeniIbareler'][number]) =>
  [
    `Yeni ibare: ${turAdi}`,
    tarih && formatDate(tarih),
    kanunNo && `${kanunNo} sayılı belge`,
    yururlukTarihi && `yürürlük ${formatDate(yururlukTarihi)}`,
  ]
    .filter(Boolean)
    .join(', ');

/** An article as it was and as it is. */
export function MaddeFarkKarti({ fark }: { fark: MaddeFarkDto }) {
  const { anahtar, durum, etiket, baslik, oncekiBaslik, fikralar, yeniIbareler } = fark;
  const [label, tone] = DURUM_ADI[durum];
  // A paragraph's key joins state and order, so a removed and an added one with the same number
  // stay distinct. The former title is tested against null, not for emptiness. Notes are put in a
  // Map by their raw text: of A, B, A two lines remain, in the order of first appearance.
  return (
    <li
      data-testid="mevzuat-fark-madde"
      data-anahtar={anahtar}
      data-durum={durum}
      className="grid gap-2 rounded-md border p-3 text-sm"
    >
      <div className="flex flex-wrap items-center gap-2">
        <strong className="font-semibold">{etiket}</strong>
        <StatusBadge label={label} tone={tone} />
        {fark.mulgaOldu && <StatusBadge label="Mülga oldu" tone="warning" />}
        {fark.yenidenYururluge && <StatusBadge label="Yeniden yürürlüğe girdi" tone="info" />}
        <span className="ml-auto text-muted text-xs tabular-nums">
          {`+${fark.eklenenKelime} / −${fark.cikarilanKelime} kelime`}
        </span>
      </div>
      {baslik && (
        <p className="text-muted">
          {`Başlık: ${baslik}`}
          {oncekiBaslik !== null && ` (önceki başlık: ${oncekiBaslik})`}
        </p>
      )}
      {fikralar.map((fikra) => (
        <p
          key={`${fikra.durum}:${fikra.sira}`}
          data-fikra-durum={fikra.durum}
          className={fikra.durum === 'ayni' ? 'text-muted' : undefined}
        >
          <FarkMetni parcalar={fikra.parcalar} />
        </p>
      ))}
      {yeniIbareler.length > 0 && (
        <ul data-testid="mevzuat-fark-ibare" className="list-inside list-disc text-muted text-xs">
          {/* Paragraphs that one law changed alike have the same note. */}
          {[...new Map(yeniIbareler.map((ibare) => [ibare.ham, ibare])).values()].map((ibare) => (
            <li key={ibare.ham}>{ibareMetni(ibare)}</li>
          ))}
        </ul>
      )}
    </li>
  );
}

/*
 * Lists the firms found in a folder with their tax number, years, book type and whether they are
 * registered, and lets the user tick them. The choice belongs to the parent: each tick hands a new
 * list of firm keys to onChange, and the table draws what comes back in chosen. Values the source
 * didn't give are shown as placeholders, not left blank.
 */
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { Checkbox } from '#kit/primitives/choice.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import type { KlasorFirmasi } from '#shared/contracts/kaynak/klasor.ts';
import type { FirmaYili } from '#shared/kaynak/klasor/firmalar.ts';
import { BOOK_TYPE_LABELS } from '#shared/sirket/companies/book-types.ts';
import { BILGI_BEKLENIYOR, formatFileSize } from '#shared/text/display.ts';
import { firmaAdi } from './queue.ts';

/**
 * Unknown values become "?", while a count of 0 stays 0, since ?? replaces just null and
 * undefined. The hint about the location is added when the link between file and firm rests on it
 * and still needs checking.
 */
const tooltipOf = ({ fisSatiri, ilkTarih, sonTarih, boyutBayt, tur, baglanti }: FirmaYili) =>
  `${fisSatiri ?? '?'} fiş satırı · ${ilkTarih ?? '?'} – ${sonTarih ?? '?'} · ${formatFileSize(boyutBayt)} · ${tur.toUpperCase()}${baglanti === 'konum_ipucu' ? ' · konum ipucu (doğrulanmalı)' : ''}`;

/**
 * Reads the first year alone and marks the type as still to be confirmed, as it is a hint from the
 * source. A firm without years gets the placeholder.
 */
function defterEtiketi({ yillar }: KlasorFirmasi): string {
  const book = yillar[0]?.defterIpucu.deger;
  return book ? `${BOOK_TYPE_LABELS[book]} (doğrulanmalı)` : BILGI_BEKLENIYOR;
}

interface Props {
  firms: readonly KlasorFirmasi[];
  /**
   * Keys in the order in which they were ticked, not in the order of the table.
   */
  chosen: readonly string[];
  onChange(chosen: readonly string[]): void;
}

/**
 * Ticking appends the key and unticking filters it out, both into a new array, so the parent's
 * list is never changed in place. Year labels are keyed by their file, because a year may be
 * unknown and couldn't tell two of them apart.
 */
export function FirmaTablosu({ firms, chosen, onChange }: Props) {
  return (
    <PlainTable
      caption="Klasördeki firmalar"
      headers={['Seç', 'Firma', 'Vergi no', 'Yıllar', 'Defter', 'Kayıt']}
      className="max-h-96"
    >
      {firms.map((firm) => (
        <tr key={firm.key}>
          <td>
            <Checkbox
              aria-label={`${firmaAdi(firm)} firmasını seç`}
              checked={chosen.includes(firm.key)}
              onCheckedChange={(on) =>
                onChange(on ? [...chosen, firm.key] : chosen.filter((key) => key !== firm.key))
              }
            />
          </td>
          <th scope="row" className="min-w-48">
            {firm.ad ?? BILGI_BEKLENIYOR}
            <p className="text-muted text-xs">{firm.notlar[0]}</p>
          </th>
          <td className="whitespace-nowrap">
            {firm.vkn ? `${firm.vkn} (${firm.vknTuru})` : BILGI_BEKLENIYOR}
          </td>
          <td>
            <div className="flex flex-wrap gap-1">
              {!firm.yillar.length && 'Yıl verisi yok'}
              {firm.yillar.map((year) => (
                <span
                  key={year.dosyaId}
                  title={tooltipOf(year)}
                  className="whitespace-nowrap rounded-md border px-1.5 text-xs"
                >
                  {year.yil ?? '?'} · {year.fisSatiri ?? '?'} fiş
                </span>
              ))}
            </div>
          </td>
          <td title={firm.yillar[0]?.defterIpucu.gerekce}>{defterEtiketi(firm)}</td>
          <td>
            {firm.kayitli ? (
              <StatusBadge label="Zevra’da kayıtlı" tone="success" />
            ) : (
              <StatusBadge label="Kayıtlı değil" />
            )}
          </td>
        </tr>
      ))}
    </PlainTable>
  );
}

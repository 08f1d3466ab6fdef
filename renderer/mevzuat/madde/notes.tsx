/*
 * Renders the change notes of a legal article and its citations in both directions. Notes draws
 * one table row per note, or nothing when the list is empty, and fills gaps with EMPTY_VALUE.
 * CitationsOf shows up to two cards, each left out when its list is empty. A provision the article
 * names becomes a link only if it has a target, while the provisions that name the article are
 * always linked. Both kinds of link go through yerOf and then maddeBaglantisi.
 */
import { Card } from '#kit/fields/card.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import type { MaddeYaniti } from '#shared/contracts/mevzuat/metin.ts';
import { formatDate } from '#shared/text/dates.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import { ArrowLink } from '../../app/links/arrow-link.tsx';
import { type MaddeHedefi, maddeBaglantisi } from '../kit/gezinme.ts';

/**
 * The response type lets madde be absent, and NonNullable removes that case. A caller must
 * therefore deal with a missing article before it renders either component here.
 */
type Madde = NonNullable<MaddeYaniti['madde']>;

/** By which laws the article was changed. */
export const Notes = ({ ibareler }: Pick<Madde, 'ibareler'>) =>
  ibareler.length > 0 && (
    <Card title="Değişiklik notları">
      <PlainTable
        caption="Değişiklik notları"
        headers={['Değişiklik', 'Yeri', 'Tarihi', 'Değiştiren', 'Yürürlük']}
      >
        {ibareler.map(({ turAdi, kapsam, tarih, kanunNo, maddeNo, yururlukTarihi }, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the notes of a text never change places
          <tr key={index}>
            <td>{turAdi}</td>
            <td>{kapsam ?? 'Madde'}</td>
            <td className="whitespace-nowrap tabular-nums">{tarih ? formatDate(tarih) : EMPTY_VALUE}</td>
            <td>
              {[kanunNo && `${kanunNo} sayılı`, maddeNo && `madde ${maddeNo}`].filter(Boolean).join(', ') ||
                EMPTY_VALUE}
            </td>
            <td className="whitespace-nowrap tabular-nums">
              {yururlukTarihi ? formatDate(yururlukTarihi) : EMPTY_VALUE}
            </td>
          </tr>
        ))}
      </PlainTable>
    </Card>
  );

/**
 * Renames the contract's belgeId and surumId to the belge and surum that maddeBaglantisi takes.
 * The parameter type comes from atifVerenler, yet CitationsOf also passes targets from atiflar, so
 * the two target shapes must stay compatible. It destructures at once and cannot take a missing
 * target, which is why the atiflar list tests hedef first.
 */
const yerOf = ({ belgeId, surumId, anahtar }: Madde['atifVerenler'][number]['hedef']): MaddeHedefi => ({
  belge: belgeId,
  surum: surumId,
  anahtar,
});

/** The provisions that the article names, and those that name it. */
export const CitationsOf = ({ madde }: { madde: Madde }) => (
  <div className="grid items-start gap-4 lg:grid-cols-2">
    {madde.atiflar.length > 0 && (
      <Card title="Andığı hükümler">
        <ul className="grid gap-2 text-sm">
          {madde.atiflar.map(({ metin, aciklama, hedef }, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the citations of a text never change places
            <li key={index}>
              {hedef ? <ArrowLink link={maddeBaglantisi(yerOf(hedef))}>{aciklama}</ArrowLink> : aciklama}
              <p className="text-muted text-xs">“{metin}”</p>
            </li>
          ))}
        </ul>
      </Card>
    )}
    {madde.atifVerenler.length > 0 && (
      <Card
        title="Bu maddeyi anan hükümler"
        description={madde.atifVerenSinirli && 'Başka hükümler de olabilir; liste sınırlıdır.'}
      >
        <ul className="grid gap-2 text-sm">
          {madde.atifVerenler.map(({ belgeAdi, maddeEtiketi, atifMetni, hedef }) => (
            <li key={`${hedef.belgeId}:${hedef.anahtar}`}>
              <ArrowLink link={maddeBaglantisi(yerOf(hedef))}>
                {belgeAdi}, {maddeEtiketi}
              </ArrowLink>
              <p className="text-muted text-xs">“{atifMetni}”</p>
            </li>
          ))}
        </ul>
      </Card>
    )}
  </div>
);

/*
 * Shows how much of the month's remote work can be counted and the ratios this rests on. All of it
 * comes from the remote part of the monthly matrix: first the two ratios of the month with their
 * notes, then the minutes per pathway and group, and last the dated ratio versions with their
 * legal basis. Nothing is calculated or changed here; the columns only turn minutes, ratios and
 * group codes into text.
 */
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { Card } from '#kit/fields/card.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import type { ArgeMatrisi } from '#shared/contracts/tesvik/personel/views.ts';
import { ARGE_PATHWAY_LABELS } from '#shared/tesvik/personel/records.ts';
import { formatMonth } from '#shared/text/dates.ts';
import { minutesText, ratioText } from './texts.ts';

type Group = ArgeMatrisi['remote']['groups'][number];
type Version = ArgeMatrisi['remote']['versions'][number];

/**
 * Groups of people and groups of ratio versions have different codes, so each has its own labels.
 * People may lack a determination ("bilinmiyor"), while a version may be the statutory ratio
 * ("kanuni"). Both records are keyed by the contract types, so a new code without a label fails
 * type checking.
 */
const GROUP_LABELS: Readonly<Record<Group['group'], string>> = {
  bilisim: 'Bilişim personeli',
  diger: 'Diğer personel',
  bilinmiyor: 'Belirlemesi kayıtlı olmayan',
};
const VERSION_LABELS: Readonly<Record<Version['group'], string>> = {
  bilisim: 'Bilişim personeli',
  diger: 'Diğer personel',
  kanuni: 'Kanuni oran',
};

/**
 * Shared by the columns that hold amounts; the const assertion keeps "right" a literal type
 * instead of a plain string.
 */
const right = { align: 'right' } as const;
const ofGroup = columnsOf<Group>();
/**
 * Minutes and ratios are formatted before they reach the table, so these are text columns that
 * have to be aligned by hand.
 */
const GROUP_COLUMNS = [
  ofGroup.text('Yol', ({ pathway }) => ARGE_PATHWAY_LABELS[pathway]),
  ofGroup.text('Grup', ({ group }) => GROUP_LABELS[group]),
  ofGroup.text('Oran', ({ ratio }) => ratioText(ratio), right),
  ofGroup.text('İçeride çalışılan', ({ insideMinutes }) => minutesText(insideMinutes), right),
  ofGroup.text('Uzaktan', ({ remoteMinutes }) => minutesText(remoteMinutes), right),
  ofGroup.text('En çok sayılabilir', ({ allowedRemoteMinutes }) => minutesText(allowedRemoteMinutes), right),
  ofGroup.text('Sayılan', ({ coveredRemoteMinutes }) => minutesText(coveredRemoteMinutes), right),
];

const ofVersion = columnsOf<Version>();
/**
 * The basis may be long, so it wraps within a maximum width instead of stretching the table.
 */
const VERSION_COLUMNS = [
  ofVersion.text('Grup', ({ group }) => VERSION_LABELS[group]),
  ofVersion.text('Oran', ({ ratio }) => ratioText(ratio), right),
  ofVersion.date('Başlangıç', ({ validFrom }) => validFrom),
  ofVersion.date('Bitiş', ({ validTo }) => validTo),
  ofVersion.text('Dayanak', ({ basis }) => basis, { wrap: true, maxWidth: '26rem' }),
  ofVersion.text('Parametre kodu', ({ code }) => code, { givesWay: true }),
];

export function RemoteTab({ matrix }: { matrix: ArgeMatrisi | undefined }) {
  // The parent passes undefined until the matrix has loaded, and the lines below read it without
  // further checks.
  if (!matrix) return <Skeleton className="h-40" />;
  // A month's ratio may be missing, in which case the bullet holds the note alone. The ratio is
  // text, so "0" still counts as given. Row ids join two values because neither is enough alone: a
  // group can occur under several pathways, and a parameter code can have several start dates.
  const { remote, period } = matrix;
  return (
    <div className="grid grid-cols-1 gap-4">
      <Card title={`${formatMonth(period)} oranları`}>
        <BulletList
          emptyText=""
          items={[remote.informatics, remote.other].map(
            ({ ratio, note }) => `${ratio ? `${ratioText(ratio)}: ` : ''}${note}`,
          )}
        />
      </Card>
      <section className="grid grid-cols-1 gap-2">
        <h2 className="font-semibold text-base">Ayın uzaktan çalışması</h2>
        <DataTable
          data={remote.groups}
          columns={GROUP_COLUMNS}
          getRowId={({ pathway, group }) => `${pathway} ${group}`}
          exportTitle="Uzaktan çalışma grupları"
        />
      </section>
      <section className="grid grid-cols-1 gap-2">
        <h2 className="font-semibold text-base">Defterdeki oranlar</h2>
        <DataTable
          data={remote.versions}
          columns={VERSION_COLUMNS}
          getRowId={({ code, validFrom }) => `${code} ${validFrom}`}
          exportTitle="Uzaktan çalışma kararları"
        />
      </section>
    </div>
  );
}

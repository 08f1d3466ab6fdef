// One file: its items against the modules' results, whether it needs a certification report, and its snapshots.
import { CameraIcon } from 'lucide-react';
import { Card } from '#kit/fields/card.tsx';
import { FactList } from '#kit/fields/fact-list.tsx';
import { MoneyCell } from '#kit/figures/money-cell.tsx';
import { eachText } from '#kit/messages/each-text.ts';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { ActionButton } from '#kit/page/action-button.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { RecordSection } from '#kit/record/record-section.tsx';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import type { RecordActions } from '#kit/record/use-record-actions.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import type { AnlikGoruntu } from '#shared/contracts/tesvik/destek/reports.ts';
import type { YmmDosya, YmmDosyaDetay } from '#shared/contracts/uyum/ymm.ts';
import { formatDate } from '#shared/text/dates.ts';
import { sonGunMetni } from '#shared/uyum/teblig49/deadlines.ts';
import { YMM_KALEM_VERDICT_LABELS, type YmmVerdict } from '#shared/uyum/ymm/evaluate.ts';
import { YMM_DOC_STATE_LABELS, type YmmTarget } from '#shared/uyum/ymm/files.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { ArrowLink } from '../../app/links/arrow-link.tsx';
import { SnapshotButton } from '../../tesvik/kit/snapshot-button.tsx';
import { itemForm, type YmmItem } from './forms.ts';

const VERDICT_LABELS = { ...YMM_KALEM_VERDICT_LABELS, eklenmedi: 'Eklenmedi' };
const VERDICT_TONES: Readonly<Record<YmmVerdict | 'eklenmedi', Tone>> = {
  hazir: 'success',
  tutar_farkli: 'danger',
  belge_bekliyor: 'warning',
  beyan_girilmedi: 'warning',
  modul_sonucu_yok: 'warning',
  eslesme_yok: 'neutral',
  eklenmedi: 'neutral',
};

const ofItem = columnsOf<YmmItem>();

/** An amount that is awaited says so; one that nobody will enter is a dash. */
const amount = (
  header: string,
  read: (item: YmmItem) => number | null | undefined,
  isAwaited: (item: YmmItem) => boolean,
) => ({
  ...ofItem.money(header, read),
  cell: (item: YmmItem) => {
    const minor = read(item) ?? null;
    return <MoneyCell minor={minor} status={minor === null && isAwaited(item) ? 'eksik' : undefined} />;
  },
});

const ITEM_COLUMNS = [
  ofItem.text('Kalem', ({ kalemAd }) => kalemAd, { wrap: true, plainText: false }),
  amount(
    'Beyanname',
    ({ record }) => record?.declaredMinor,
    ({ record }) => record !== null,
  ),
  amount(
    'Modül sonucu',
    ({ result }) => result.amountMinor,
    ({ result }) => result.module !== null,
  ),
  ofItem.money('Fark', ({ evaluation }) => evaluation?.differenceMinor),
  ofItem.text('Belge', ({ record }) => record && (record.docRef ?? YMM_DOC_STATE_LABELS[record.docState]), {
    givesWay: true,
  }),
  ofItem.status(
    VERDICT_LABELS,
    ({ evaluation }) => evaluation?.verdict ?? 'eklenmedi',
    'Durum',
    VERDICT_TONES,
  ),
];

const ofSnapshot = columnsOf<AnlikGoruntu>();
const SNAPSHOT_COLUMNS = [
  ofSnapshot.count('Sürüm', ({ revision }) => revision),
  ofSnapshot.date('Tarih', ({ createdAt }) => createdAt),
  ofSnapshot.text('Alan', ({ createdByName }) => createdByName),
  ofSnapshot.text('Gerekçe', ({ reason }) => reason),
  ofSnapshot.text('Özet (SHA-256)', ({ resultHash }) => resultHash.slice(0, 12)),
  ofSnapshot.count('Belge', ({ documentCount }) => documentCount),
];

interface Props {
  file: YmmDosya;
  actions: RecordActions<YmmTarget>;
}

export function FileDetail({ file, actions }: Props) {
  const { id, companyId, title } = file;
  const query = useApiQuery('ymm.dosyaDetay', { companyId, id });
  const snapshots = useApiQuery('ymm.anlikGoruntuler', { companyId, fileId: id });
  const freeze = useApiMutation('ymm.dondur');
  const { ask, dialog } = useReasonAction<YmmDosya>({
    title: () => `${title} dondurulsun mu?`,
    description: () =>
      'Dosyanın bugünkü hâli anlık görüntü olarak saklanır; kayıtlar sonradan değişse de o değişmez.',
    confirmLabel: 'Anlık görüntü al',
    success: 'Anlık görüntü kaydedildi.',
    run: (_file, reason) => freeze.mutateAsync({ companyId, fileId: id, reason }),
  });
  const detail = query.data;
  if (query.isError) return <QueryErrorNotice what="YMM dosyası" error={query.error} />;
  const closed = file.status === 'arsiv' && 'Arşivdeki dosyanın kalemleri düzenlenemez.';
  const freezeButton = (
    <ActionButton
      variant="outline"
      permission="edit"
      module="tesvik"
      disabled={freeze.isPending}
      onClick={() => ask(file)}
    >
      <CameraIcon />
      Anlık görüntü al
    </ActionButton>
  );
  return (
    <>
      <RecordSection
        module="tesvik"
        query={query}
        title={`${title}: kalemler`}
        storageKey="tesvik.ymm-kalemleri"
        data={detail?.items}
        columns={ITEM_COLUMNS}
        recordOf={({ record, kalemId }) => record ?? { id: kalemId, companyId }}
        withoutRecord="Eklenmedi"
        empty=""
        actions={freezeButton}
        toolbar={detail && <p className="text-muted text-sm">{detail.headline}</p>}
        rowActions={(item) => [
          {
            ...actions.formAction<YmmItem>(item.record ? 'Düzenle' : 'Dosyaya ekle', item.record, () =>
              itemForm(file, item),
            ),
            ...(closed && { disabledReason: closed }),
          },
          ...(item.record ? [actions.statusAction<YmmItem>(item.record, 'kalem', item.kalemAd)] : []),
        ]}
      />
      {detail && <Reasons detail={detail} />}
      {detail?.tasdik && <Certification tasdik={detail.tasdik} />}
      {snapshots.data && snapshots.data.snapshots.length > 0 && (
        <RecordSection
          module="tesvik"
          query={snapshots}
          title="Anlık görüntüler"
          storageKey="tesvik.ymm-anlik-goruntuler"
          data={snapshots.data.snapshots}
          columns={SNAPSHOT_COLUMNS}
          recordOf={(snapshot) => ({ id: snapshot.id, companyId })}
          empty=""
          actions={<SnapshotButton snapshots={snapshots.data.snapshots} />}
        />
      )}
      {dialog}
    </>
  );
}

/** Why each item of the file stands where it does, and what its module added up. */
function Reasons({ detail }: { detail: YmmDosyaDetay }) {
  const added = detail.items.filter(({ evaluation }) => evaluation !== null);
  if (!added.length) return null;
  return (
    <Card title="Kalemlerin durumu" description="Modül sonucu ilgili modülün kayıtlarından okunur.">
      <ul className="grid gap-3 text-sm">
        {added.map(({ kalemId, kalemAd, evaluation, result }) => (
          <li key={kalemId}>
            <strong className="font-medium">{kalemAd}.</strong> {evaluation?.message}
            <span className="block text-muted">
              {result.basis} {result.note !== evaluation?.message && result.note}
            </span>
          </li>
        ))}
      </ul>
    </Card>
  );
}

function Certification({ tasdik }: { tasdik: NonNullable<YmmDosyaDetay['tasdik']> }) {
  const { headline, declarationDueDate, reportDueDate, lastCheck, warnings } = tasdik;
  const checked = lastCheck
    ? `${formatDate(lastCheck.createdAt)}: ${lastCheck.required ? `${lastCheck.items} kalem için tasdik zorunlu` : 'tasdik zorunlu değil'}`
    : 'Kaydedilmiş kontrol yok';
  return (
    <Card
      title="Tasdik zorunluluğu"
      description={headline}
      actions={<ArrowLink link={{ path: '/uyum/tasdik/merkez' }}>49 No'lu Tebliğ Kontrolü</ArrowLink>}
    >
      <FactList
        items={{
          'Beyannamenin son günü': sonGunMetni(declarationDueDate),
          'Tasdik raporunun son günü': sonGunMetni(reportDueDate),
          'Beyannamenin son kontrolü': checked,
        }}
      />
      {warnings.map(
        eachText((warning, key) => (
          <p key={key} className="text-muted text-sm">
            {warning}
          </p>
        )),
      )}
    </Card>
  );
}

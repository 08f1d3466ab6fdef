/*
 * Draws one company as a card: its actions at the top, a row for each period, and the forms and
 * dialogs at the bottom. An action does not write by itself; it opens a form or asks for a reason,
 * and the write follows from there. Whether a period is ready arrives already judged in `saglik`,
 * and the card only turns that into labels, tones and explanations. Archiving and restoring share
 * one hook, which picks the direction from the company's status.
 */
import { ArchiveIcon, ArchiveRestoreIcon, CalendarPlusIcon, PencilIcon, PowerIcon } from 'lucide-react';
import { Card } from '#kit/fields/card.tsx';
import { ActionButton } from '#kit/page/action-button.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { useOpened } from '#kit/record/opened.ts';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import type { SirketSagligi } from '#shared/contracts/kaynak/veri-sagligi.ts';
import type { Company } from '#shared/contracts/sirket/companies.ts';
import { COMPANY_TYPE_LABELS } from '#shared/sirket/companies/company-types.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { useApiMutation } from '../../../app/api/hooks.ts';
import { useAppContext } from '../../../app/context/app-context.ts';
import { useGoTo } from '../../../app/links/use-links.ts';
import { PeriodForm } from '../../periods/period-form.tsx';
import { CompanyForm } from '../form/company-form.tsx';
import { useStatusAction } from '../status-action.tsx';

type Donem = SirketSagligi['donemler'][number];

/**
 * `hazir` decides first, whatever the cells say. Of the rest, only a stale analysis gets the
 * warning tone: with `mizan` at 'yok' and `analiz` at 'bayat' the badge reads 'Analiz eski', while
 * `gapsOf` puts both explanations beside it.
 */
function periodBadge({ hazir, hucreler }: Donem): { label: string; tone: Tone } {
  if (hazir) return { label: 'Hazır', tone: 'success' };
  return hucreler.analiz.durum === 'bayat'
    ? { label: 'Analiz eski', tone: 'warning' }
    : { label: 'Eksik veri var', tone: 'neutral' };
}

/** What keeps a period from being ready. */
const gapsOf = ({ hucreler: { mizan, defter, analiz } }: Donem) =>
  [mizan, defter, analiz]
    .filter(({ durum }) => durum === 'yok' || durum === 'bayat')
    .map(({ aciklama }) => aciklama)
    .join(' ');

interface Props {
  company: Company;
  saglik: SirketSagligi;
}

/** One company with its periods and their data. */
export function SirketKarti({ company, saglik }: Props) {
  // Editing and adding are held apart, each with the company that was passed to `show`. The key
  // goes to the form as well, so that a changed key makes React mount a fresh form instead of one
  // with earlier typing.
  const editing = useOpened<Company>();
  const adding = useOpened<Company>();
  const archive = useArchiveAction();
  const status = useStatusAction();
  const { setCompanyId, setPeriodId } = useAppContext();
  const goTo = useGoTo();
  // The order matters: the company is selected and awaited first, then the period, then the screen
  // changes. If the selection does not go through, the method stops, so a period is not set beside
  // another company and the user stays here.
  const openHealth = async (periodId: string) => {
    if (!(await setCompanyId(company.id))) return;
    setPeriodId(periodId);
    await goTo({ path: '/veri/saglik' });
  };
  // A status has one value, so this flag and the next are never both true; for an active company
  // both are false.
  const arsivde = company.status === 'arsiv';
  const kapali = company.status === 'kapali';
  // Serves the add button and the period rows alike. A closed company blocks only the adding, with
  // its own reason, and its periods can still be opened.
  const arsivNedeni = arsivde ? 'Şirket arşivde; önce arşivden çıkarın.' : null;
  // Kept as an element because it is drawn in two places, in the card's actions and in the empty
  // state. Both copies open the same form through `adding`.
  const addPeriod = (
    <ActionButton
      size="sm"
      variant="outline"
      permission="create"
      module="yonetim"
      disabledReason={kapali ? 'Şirket kapalı; önce etkinleştirin.' : arsivNedeni}
      onClick={() => adding.show(company)}
    >
      <CalendarPlusIcon />
      Dönem ekle
    </ActionButton>
  );
  // Parts without a value are filtered out of the description, so a company without a tax number
  // leaves no doubled separator. Archiving asks for the `delete` permission although nothing is
  // erased, while taking a company back needs only `edit`. The button to activate exists for
  // closed companies alone.
  return (
    <Card
      title={company.name}
      description={[
        company.code,
        COMPANY_TYPE_LABELS[company.companyType],
        company.taxNo && `Vergi no ${company.taxNo}`,
        saglik.sonAktarim && `Son aktarım ${formatDateTime(saglik.sonAktarim)}`,
      ]
        .filter(Boolean)
        .join(' · ')}
      actions={
        <>
          {addPeriod}
          <ActionButton
            size="sm"
            variant="outline"
            permission="edit"
            module="yonetim"
            onClick={() => editing.show(company)}
          >
            <PencilIcon />
            Düzenle
          </ActionButton>
          {kapali && (
            <ActionButton
              size="sm"
              variant="outline"
              permission="edit"
              module="yonetim"
              onClick={() => status.ask({ kind: 'etkinlestir', company })}
            >
              <PowerIcon />
              Etkinleştir
            </ActionButton>
          )}
          <ActionButton
            size="sm"
            variant="outline"
            permission={arsivde ? 'edit' : 'delete'}
            module="yonetim"
            onClick={() => archive.ask(company)}
          >
            {arsivde ? <ArchiveRestoreIcon /> : <ArchiveIcon />}
            {arsivde ? 'Arşivden çıkar' : 'Arşive al'}
          </ActionButton>
        </>
      }
    >
      {saglik.donemler.length ? (
        <ul className="grid text-sm">
          {saglik.donemler.map((donem) => (
            <li
              key={donem.periodId}
              className="grid grid-cols-[8rem_9rem_1fr_auto] items-center gap-4 border-t py-2"
            >
              <span className="font-medium">{donem.etiket}</span>
              <span>
                <StatusBadge {...periodBadge(donem)} />
              </span>
              <span className="text-muted">{gapsOf(donem)}</span>
              <ActionButton
                size="sm"
                variant="ghost"
                disabledReason={arsivNedeni}
                onClick={() => openHealth(donem.periodId)}
              >
                Veri sağlığında aç
              </ActionButton>
            </li>
          ))}
        </ul>
      ) : (
        <EmptyState compact title="Bu şirketin dönemi yok" description={saglik.ozet} action={addPeriod} />
      )}
      {editing.opened && (
        <CompanyForm
          key={editing.opened.key}
          company={editing.opened.item}
          open={editing.opened.open}
          onOpenChange={editing.hide}
        />
      )}
      {adding.opened && (
        <PeriodForm
          key={adding.opened.key}
          company={adding.opened.item}
          open={adding.opened.open}
          onOpenChange={adding.hide}
        />
      )}
      {archive.dialog}
      {status.dialog}
    </Card>
  );
}

/**
 * Both mutations are set up on each render, as hooks require, and the choice between them waits
 * until a company is confirmed. The caller has to draw the returned `dialog`, or `ask` would have
 * nowhere to show its question.
 */
function useArchiveAction() {
  const archive = useApiMutation('companies.archive');
  const restore = useApiMutation('companies.restore');
  // The texts and the call below share this one test, so the wording cannot promise one direction
  // while the other runs.
  const archived = ({ status }: Company) => status === 'arsiv';
  return useReasonAction<Company>({
    title: (company) => (archived(company) ? 'Şirketi arşivden çıkar' : 'Şirketi arşive al'),
    description: (company) =>
      archived(company)
        ? `${company.name} yeniden etkin olacak ve seçicilerde görünecek.`
        : `${company.name} seçicilerde görünmeyecek; kayıtları silinmez.`,
    confirmLabel: (company) => (archived(company) ? 'Arşivden çıkar' : 'Arşive al'),
    // Judged by the company as it was when the user was asked: 'arsiv' here means that it has just
    // been taken out of the archive.
    success: (company) =>
      archived(company) ? 'Şirket arşivden geri alındı.' : 'Şirket arşive alındı; verisi silinmedi.',
    // The promise is returned, so success or failure reaches `useReasonAction`. The version comes
    // from the company that was asked about.
    run: (company, reason) =>
      (archived(company) ? restore : archive).mutateAsync({
        id: company.id,
        version: company.version,
        reason,
      }),
  });
}

/*
 * Lists a company's special profiles with the state of their preconditions and lets the user add,
 * edit or change the status of each. One query feeds the summary, the table, the issue card and
 * the parameter table. Opening a row chooses it, and its issues then appear in a card below the
 * table.
 */
import { Card } from '#kit/fields/card.tsx';
import { OkunanOzet } from '#kit/ozet/okunan-ozet.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { RecordSection } from '#kit/record/record-section.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { IHRAC_PRECONDITION_LABELS, type Precondition } from '#shared/tesvik/ihracat/profile.ts';
import { IHRAC_CERTIFICATE_LABELS, IHRAC_PROFILE_KIND_LABELS } from '#shared/tesvik/ihracat/values.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { IssueList, ParamTable, useChosen } from '../girisim/girisim-ortak.tsx';
import { type ProfileRow, profileForm } from './forms.ts';
import type { TabProps } from './ihracat-screen.tsx';

/**
 * The Record type demands a tone for each Precondition, so a new value in the shared type fails to
 * compile until it gets one here.
 */
const PRECONDITION_TONE: Readonly<Record<Precondition, Tone>> = {
  saglaniyor: 'success',
  saglanmiyor: 'danger',
  belirsiz: 'warning',
};
/**
 * Binding the row type once lets the accessors below infer it. A row wraps the stored profile
 * together with derived values such as precondition and issues, which is why recordOf has to
 * unwrap it.
 */
const ofProfile = columnsOf<ProfileRow>();
const COLUMNS = [
  ofProfile.text('Profil', ({ profile }) => profile.label),
  ofProfile.text('Tür', ({ profile }) => IHRAC_PROFILE_KIND_LABELS[profile.kind]),
  ofProfile.text('Belge', ({ profile }) => IHRAC_CERTIFICATE_LABELS[profile.certificate]),
  ofProfile.text('Dayanak', ({ profile }) => profile.basisRef, { givesWay: true }),
  ofProfile.status(
    IHRAC_PRECONDITION_LABELS,
    ({ precondition }) => precondition,
    'Ön koşullar',
    PRECONDITION_TONE,
  ),
];

export function ProfilesTab({ companyId, companyReason, includeArchived, actions }: TabProps) {
  const query = useApiQuery('ihrac.profiller', { companyId, includeArchived });
  const view = query.data;
  // The choice is tracked by profile id within the loaded list. A chosen profile without issues
  // shows no card, since the card holds nothing else.
  const { chosen, choose } = useChosen(view?.profiles, ({ profile }) => profile.id);
  return (
    <div className="grid grid-cols-1 gap-4">
      <OkunanOzet query={query} onek="giris" kimlik="ozel-profiller" />
      <RecordSection
        module="tesvik"
        query={query}
        title="Özel profiller"
        storageKey="tesvik.ozel-profiller"
        data={view?.profiles}
        columns={COLUMNS}
        recordOf={({ profile }) => profile}
        onRowOpen={choose}
        add={{
          label: 'Profil ekle',
          disabledReason: companyReason,
          // Unlike the other tabs, this needs no loaded view: profileForm takes just the company
          // and, when editing, the profile.
          run: () => actions.open(profileForm(companyId)),
        }}
        empty="Şirketin HIT-30, 6550 ya da nitelikli hizmet merkezi statüsü varsa ekleyin; her şirket için geçerli değildir."
        rowActions={({ profile }) => [
          actions.formAction('Düzenle', profile, () => profileForm(companyId, profile)),
          actions.statusAction(profile, 'ozel-profil', profile.label),
        ]}
      />
      {chosen && chosen.issues.length > 0 && (
        <Card title={chosen.profile.label}>
          <IssueList issues={chosen.issues} />
        </Card>
      )}
      <ParamTable params={view?.params} />
    </div>
  );
}

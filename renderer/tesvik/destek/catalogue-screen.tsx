/*
 * Shows the support catalogue in four tabs and opens the forms that change it. One query supplies
 * the programmes, versions, calls and rules; the cards tab is a component that takes nothing from
 * it. Rows refer to programmes by id, so a map from id to code is built from the loaded data and
 * handed to the column builders. Buttons, row actions and matrix cells all go through one
 * `actions` object, whose dialogs are rendered once below the tabs. The archive switch and the
 * chosen tab are kept outside the page's own state, in the URL.
 */
import { type Tab, TabBar } from '#kit/page/tab-bar.tsx';
import { RecordSection } from '#kit/record/record-section.tsx';
import { useRecordActions } from '#kit/record/use-record-actions.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import {
  type DestekCagri,
  type DestekCatalogTarget,
  type DestekKural,
  type DestekProgram,
  destekKatalogDurum,
} from '#shared/contracts/tesvik/destek/programs.ts';
import type { DestekSurum } from '#shared/contracts/tesvik/destek/versions.ts';
import {
  CALL_STATUS_LABELS,
  COMPAT_RELATION_LABELS,
  PROGRAM_STATUS_LABELS,
} from '#shared/tesvik/destek/catalogue.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { ArchiveSwitch } from '../../app/context/archive-switch.tsx';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { useUrlTab } from '../../app/context/url-tab.ts';
import { callForm, programForm, ruleForm, versionForm } from './catalogue-forms.ts';
import { Matrix } from './compat-matrix.tsx';
import { DestekHeader } from './frame.tsx';
import { KartlarTab } from './program-cards.tsx';

/**
 * `as const` keeps the values as literals, so the comparisons with `tab` below are checked by the
 * compiler, and `satisfies` demands at least one tab. The values also serve the URL parameter
 * "sekme", so renaming one breaks links saved with the old value.
 */
const TABS = [
  { value: 'programlar', label: 'Programlar ve sürümler' },
  { value: 'cagrilar', label: 'Çağrılar' },
  { value: 'matris', label: 'Uyumluluk matrisi' },
  { value: 'kartlar', label: 'Program kartları (TÜBİTAK / KOSGEB)' },
] as const satisfies readonly [Tab, ...Tab[]];

/**
 * Binds the column helpers to the record type once, so each accessor below is typed without
 * repeating it.
 */
const ofProgram = columnsOf<DestekProgram>();
/**
 * These columns need nothing but the row itself, so they are built once at module level and stay
 * the same array between renders.
 */
const PROGRAM_COLUMNS = [
  ofProgram.text('Kod', ({ code }) => code),
  ofProgram.text('Program', ({ name }) => name, { maxWidth: '28rem' }),
  ofProgram.text('Kurum', ({ institution }) => institution),
  ofProgram.status(PROGRAM_STATUS_LABELS, ({ programStatus }) => programStatus, 'Program statüsü', {
    yururlukte: 'success',
    kaldirildi: 'danger',
  }),
];

/**
 * A separate helper for versions, since its accessors read fields such as calculable that
 * programmes don't have.
 */
const ofVersion = columnsOf<DestekSurum>();
/**
 * A function and not a constant, because a version holds its programme's id and the code is known
 * only after loading. A programme missing from the map leaves the cell without text. The boolean
 * `calculable` is turned into the keys "evet" and "hayir", since the status column looks up its
 * label and colour by key; the last column lists which sources are missing.
 */
const versionColumns = (codes: ReadonlyMap<string, string>) => [
  ofVersion.text('Program', ({ programId }) => codes.get(programId)),
  ofVersion.text('Sürüm', ({ versionLabel }) => versionLabel),
  ofVersion.date('Yürürlük', ({ effectiveFrom }) => effectiveFrom),
  ofVersion.percent('Oran', ({ rateText }) => rateText),
  ofVersion.money('Üst sınır', ({ capMinor }) => capMinor),
  ofVersion.status(
    { evet: 'Hesapta kullanılır', hayir: 'Kaynağı eksik' },
    ({ calculable }) => (calculable ? 'evet' : 'hayir'),
    'Kaynak',
    { evet: 'success', hayir: 'warning' },
  ),
  ofVersion.text('Eksikler', ({ missingSources }) => missingSources.join(', '), { givesWay: true }),
];

/**
 * The call helper also types the keys given to the status column, which come from `statusToday`.
 */
const ofCall = columnsOf<DestekCagri>();
/**
 * Takes the code map for the same reason as versionColumns. The status shown is `statusToday`, not
 * the `callStatus` edited in callForm, so the two can differ. Whether applications are accepted
 * has a column of its own and is read from its own field, not worked out from the status here.
 */
const callColumns = (codes: ReadonlyMap<string, string>) => [
  ofCall.text('Program', ({ programId }) => codes.get(programId)),
  ofCall.text('Çağrı no', ({ callNo }) => callNo),
  ofCall.text('Çağrı', ({ title }) => title),
  ofCall.status(CALL_STATUS_LABELS, ({ statusToday }) => statusToday, 'Statü', {
    acik: 'success',
    yaklasan: 'info',
  }),
  ofCall.date('Açılış', ({ opensOn }) => opensOn),
  ofCall.date('Kapanış', ({ closesOn }) => closesOn),
  ofCall.text('Başvuruya açık mı', ({ acceptsApplications }) => (acceptsApplications ? 'Evet' : 'Hayır')),
];

/**
 * Rules carry programme codes themselves, so their columns need no map and can stand as a
 * constant.
 */
const ofRule = columnsOf<DestekKural>();
/**
 * The relation and its source may be long texts, so both wrap in the cell instead of being held to
 * one line.
 */
const RULE_COLUMNS = [
  ofRule.text('Programlar', ({ programACode, programBCode }) => `${programACode} ile ${programBCode}`),
  ofRule.text('İlişki', ({ relation }) => COMPAT_RELATION_LABELS[relation], { wrap: true }),
  ofRule.text('Dayanak', ({ sourceRef }) => sourceRef, { wrap: true }),
  ofRule.date('Kontrol', ({ checkedOn }) => checkedOn),
];

/**
 * The hooks run before anything depends on loaded data, and there is no early return. While the
 * query is loading, the sections are still drawn with undefined data and given the query itself,
 * whereas the matrix waits for the view.
 */
export function KatalogPage() {
  // Only the archive filter is read here; the switch that goes with it sits at the end of the tab
  // bar.
  const [filters] = useUrlFilters();
  // The tab comes from the URL, so a reload or a shared link opens the same one.
  const [tab, setTab] = useUrlTab('sekme', TABS);
  const { reasonFor } = usePermission();
  // Forms, status changes and their dialogs share this one object. It is set up with the same
  // permission that `locked` asks about, so the two have to be changed together.
  const actions = useRecordActions<DestekCatalogTarget>('tesvik', destekKatalogDurum, 'approveParameter');
  // The comparison with true turns an unset filter into false, so archived records are asked for
  // only when the switch is on. The flag is part of the query, so it covers programmes, versions,
  // calls and rules at once.
  const query = useApiQuery('destek.katalog', { includeArchived: filters.arsiv === true });
  const view = query.data;
  // Holds the reason why editing is barred, or null when it is allowed. Add buttons show the
  // reason, while the matrix just needs to know whether it is null.
  const locked = reasonFor('approveParameter', 'tesvik');
  // The properties that all the record sections share, spread into each so they follow the same
  // module and loading state.
  const section = { module: 'tesvik', query } as const;
  // Before the data arrives the argument is undefined, which gives an empty map, so the column
  // builders can be called from the first render.
  const codes = new Map(view?.programs.map(({ id, code }) => [id, code]));
  // Finds the whole programme because versionForm needs its name and code as well as its id. The
  // result is undefined while loading or when the programme isn't in the current view.
  const programOf = ({ programId }: DestekSurum) => view?.programs.find(({ id }) => id === programId);

  // The dialogs come after the tab bar and outside its tabs, so they are rendered whichever tab is
  // chosen.
  return (
    <div className="grid grid-cols-1 gap-4">
      <DestekHeader
        title="Destek Kataloğu"
        description="Destek programları; dayanak belgeleri, çağrıları ve birlikte kullanılıp kullanılamadıkları."
      />
      <TabBar tabs={TABS} value={tab} onChange={setTab} end={<ArchiveSwitch />}>
        {tab === 'programlar' && (
          <div className="grid grid-cols-1 gap-6">
            <RecordSection
              {...section}
              title="Programlar"
              storageKey="tesvik.katalog-programlar"
              data={view?.programs}
              columns={PROGRAM_COLUMNS}
              recordOf={(program) => program}
              add={{ label: 'Program ekle', disabledReason: locked, run: () => actions.open(programForm()) }}
              empty="Başvurduğunuz ya da izlediğiniz destek programını ekleyin."
              rowActions={(program) => [
                actions.formAction('Düzenle', program, () => programForm(program)),
                actions.formAction('Sürüm ekle', program, () => versionForm(program)),
                actions.statusAction(program, 'program', program.code),
              ]}
            />
            <RecordSection
              {...section}
              title="Sürümler"
              storageKey="tesvik.katalog-surumler"
              data={view?.versions}
              columns={versionColumns(codes)}
              recordOf={(version) => version}
              empty='Programın satırından "Sürüm ekle" deyin; oran ve tarihler dayanak belgesiyle sürüme yazılır.'
              rowActions={(version) => {
                // Looked up before the actions are listed, because the edit form can't be built
                // without it.
                const program = programOf(version);
                // A version whose programme isn't found loses the edit action but can still have
                // its status changed, which needs nothing beyond the version itself.
                return [
                  ...(program
                    ? [
                        actions.formAction<DestekSurum>('Düzenle', version, () =>
                          versionForm(program, version),
                        ),
                      ]
                    : []),
                  actions.statusAction(version, 'surum', version.versionLabel),
                ];
              }}
            />
          </div>
        )}
        {tab === 'cagrilar' && (
          <RecordSection
            {...section}
            title="Çağrılar"
            storageKey="tesvik.katalog-cagrilar"
            data={view?.calls}
            columns={callColumns(codes)}
            recordOf={(call) => call}
            add={{
              label: 'Çağrı ekle',
              disabledReason: locked,
              // The button is there before the catalogue has loaded, and callForm draws its
              // choices from it. Until then a press does nothing.
              run: () => view && actions.open(callForm(view)),
            }}
            empty="Önce programı, sonra resmî duyurudaki çağrıyı ekleyin."
            rowActions={(call) =>
              view
                ? [
                    actions.formAction('Düzenle', call, () => callForm(view, call)),
                    actions.statusAction(call, 'cagri', call.title),
                  ]
                : []
            }
          />
        )}
        {tab === 'matris' && view && (
          <div className="grid grid-cols-1 gap-6">
            <Matrix
              programs={view.programs}
              rules={view.rules}
              canEdit={locked === null}
              onCell={(pair, row) => actions.open(ruleForm(view.programs, { row, pair }))}
            />
            <RecordSection
              {...section}
              title="Yazılı kurallar"
              storageKey="tesvik.katalog-kurallar"
              data={view.rules}
              columns={RULE_COLUMNS}
              recordOf={(rule) => rule}
              add={{
                label: 'Kural ekle',
                disabledReason: locked,
                // Neither a row nor a pair is passed, so both programmes start unchosen. A press
                // on a matrix cell goes through onCell above and fills them in.
                run: () => actions.open(ruleForm(view.programs)),
              }}
              empty="Matriste bir hücreye basıp iki programın ilişkisini dayanağıyla yazın."
              rowActions={(rule) => [
                actions.formAction('Düzenle', rule, () => ruleForm(view.programs, { row: rule })),
                actions.statusAction(rule, 'kural', `${rule.programACode} ile ${rule.programBCode}`),
              ]}
            />
          </div>
        )}
        {tab === 'kartlar' && <KartlarTab />}
      </TabBar>
      {actions.dialogs}
    </div>
  );
}

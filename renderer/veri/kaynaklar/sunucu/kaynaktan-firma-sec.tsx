/*
 * Lets the user tick firms and firm-years of a scan and name the company that each firm goes to.
 * It keeps no state: the rows are worked out from the scan, the choices and the connected
 * databases at each render. Every edit hands a complete new choices record to `onChange`, and the
 * parent has to pass it back for the edit to show. A firm's box and its year boxes stay in step
 * through `selected` and `databases`.
 */
import { CheckField, SelectField, TextField } from '#kit/fields/controlled-fields.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { eachText } from '#kit/messages/each-text.ts';
import { LongList } from '#kit/table/long-list.tsx';
import type { FirmScan, ScannedFirm } from '#shared/contracts/kaynak/toplu.ts';
import { DefterTuruAlani, OrtakDefterTuru } from '../defter-turu-alani.tsx';
import type { KnownCompany } from '../yedek/backup-flow.ts';
import { kartDefteriSorulurMu } from '../yeni-kart.ts';
import {
  type FirmChoice,
  type FirmChoices,
  firmDisplayName,
  openYearsOf,
  registrationDescription,
  selectedCount,
} from './choices.ts';
import { NEW_COMPANY } from './target.ts';

interface Props {
  scan: FirmScan;
  companies: readonly KnownCompany[];
  choices: FirmChoices;
  /**
   * Receives the whole record, with the untouched firms in it, not a difference.
   */
  onChange(choices: FirmChoices): void;
  /** The databases that have a source, in upper case. */
  connected?: ReadonlySet<string> | undefined;
}

/** Chooses a server's firm-years, and the company of each firm. */
export function KaynaktanFirmaSec({ scan, companies, choices, onChange, connected = new Set() }: Props) {
  // A firm that has no entry in `choices` gets no row, as `flatMap` drops the empty array. `open`
  // holds database names, not years.
  const rows = scan.firms.flatMap((firm) => {
    const choice = choices[firm.key];
    return choice ? { firm, choice, open: openYearsOf(firm, connected) } : [];
  });
  // A firm with no open year stays in the list but can't be ticked, so “Tümünü seç” has to leave
  // it out as well.
  const selectable = rows.filter(({ open }) => open.length);
  // Writes all given rows in one call; a call for each row would start from the same `choices`,
  // and the last would undo the others. Ticking a firm that has no databases takes the first open
  // one: with open [A25, A24] it gets [A25]. Unticking keeps the databases, so a second tick
  // brings the same years back.
  const select = (some: typeof rows, selected: boolean) =>
    onChange({
      ...choices,
      ...Object.fromEntries(
        some.map(({ firm, choice, open }) => [
          firm.key,
          {
            ...choice,
            selected,
            databases: selected && !choice.databases.length ? open.slice(0, 1) : choice.databases,
          },
        ]),
      ),
    });
  // “Tümünü seç” is ticked when this firm count equals the number of selectable rows. The count
  // must also be above 0, or a list with nothing to select would look fully selected.
  const { firms, years } = selectedCount(choices);
  const options = [
    { value: NEW_COMPANY, label: 'Yeni şirket oluştur' },
    ...companies.map(({ id, name }) => ({ value: id, label: name })),
  ];
  return (
    <div className="grid grid-cols-1 gap-3">
      <div className="flex items-center justify-between gap-3">
        <CheckField
          label="Tümünü seç"
          disabled={!selectable.length}
          checked={firms > 0 && firms === selectable.length}
          onChange={(on) => select(selectable, on)}
        />
        <p role="status" className="font-medium">{`${firms} firma, ${years} firma-yılı seçildi.`}</p>
      </div>
      <OrtakDefterTuru choices={choices} onChange={onChange} />
      <LongList label="Sunucudaki firmalar" items={rows} keyOf={({ firm }) => firm.key} rowHeight={150}>
        {(row) => {
          const { firm, choice, open } = row;
          // Merges into the choice as it was at this render, so fields that belong together must
          // go in one call. The year boxes therefore send `databases` and `selected` at once, and
          // unticking the last year also unticks the firm.
          const change = (part: Partial<FirmChoice>) =>
            onChange({ ...choices, [firm.key]: { ...choice, ...part } });
          return (
            <div className="grid gap-2 border-b px-3 py-2">
              <CheckField
                label={firmDisplayName(firm)}
                hint={registrationDescription(firm)}
                disabled={!open.length}
                checked={choice.selected}
                onChange={(on) => select([row], on)}
              />
              <YearBoxes
                firm={firm}
                open={open}
                chosen={choice.selected ? choice.databases : []}
                onChange={(databases) => change({ databases, selected: databases.length > 0 })}
              />
              {choice.selected && (
                <div className="grid grid-cols-[repeat(auto-fill,minmax(12rem,1fr))] gap-3 pl-6">
                  <SelectField
                    label="Şirket"
                    options={options}
                    value={choice.companyId}
                    onChange={(companyId) => change({ companyId })}
                  />
                  {choice.companyId === NEW_COMPANY && (
                    <>
                      <TextField
                        label="Unvan"
                        maxLength={200}
                        value={choice.newCompanyName}
                        onChange={(newCompanyName) => change({ newCompanyName })}
                      />
                      <TextField
                        label="Şirket kodu"
                        maxLength={20}
                        value={choice.newCompanyCode}
                        onChange={(newCompanyCode) => change({ newCompanyCode })}
                      />
                    </>
                  )}
                  {kartDefteriSorulurMu(choice) && (
                    <DefterTuruAlani
                      label="Defter türü"
                      value={choice.defterTuru}
                      onChange={(defterTuru) => change({ defterTuru })}
                    />
                  )}
                </div>
              )}
            </div>
          );
        }}
      </LongList>
      {scan.notes.map(
        eachText((note, key) => (
          <p key={key} className="text-muted text-xs">
            {note}
          </p>
        )),
      )}
      <Notice>
        “Seçimi uygula ve devam et” ile seçilen her firma-yıl için ayrı veri kaynağı açılır, “Yeni şirket
        oluştur” seçilen firmalar için şirket ve seçilen yılların eksik dönemleri eklenir. Hiçbiri programın
        verisine yazmaz.
      </Notice>
    </div>
  );
}

/**
 * `open` and `chosen` are lists of database names, since a year can be missing and then the
 * database name serves as the label.
 */
interface YearProps {
  firm: ScannedFirm;
  open: readonly string[];
  chosen: readonly string[];
  onChange(chosen: readonly string[]): void;
}

/**
 * The new choice is filtered out of `open`, which keeps its order and drops a chosen database that
 * is no longer open. With open [A24, A25, A26] and chosen [A26], ticking A24 gives [A24, A26]. An
 * unselected firm passes an empty `chosen`, so ticking a year there starts from that year alone,
 * whatever databases its choice still remembers.
 */
const YearBoxes = ({ firm, open, chosen, onChange }: YearProps) => (
  <div className="flex flex-wrap gap-x-4 gap-y-1 pl-6">
    {firm.years.map(({ year, database }) => (
      <div key={database} title={database}>
        <CheckField
          label={`${year ?? database}${open.includes(database) ? '' : ' (bağlı)'}`}
          disabled={!open.includes(database)}
          checked={chosen.includes(database)}
          onChange={(on) =>
            onChange(open.filter((other) => (other === database ? on : chosen.includes(other))))
          }
        />
      </div>
    ))}
  </div>
);

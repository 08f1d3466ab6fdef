/*
 * Renders one finished evaluation: the overall outcome with a headline, the programmes compared
 * and explained, warnings, the minimum investment and tax rates, and finally the parameters and
 * sources behind it. It calculates no amounts; the figures arrive in the result, and the reference
 * adds the lists and links. The order of programmes follows result.ranking throughout, so
 * headline, table and details agree on which comes first. Parts whose data is absent are mostly
 * left out instead of being shown empty.
 */
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { Card } from '#kit/fields/card.tsx';
import { FactList } from '#kit/fields/fact-list.tsx';
import { Figure } from '#kit/figures/figure.tsx';
import { MissingParameters, UsedParameters } from '#kit/figures/parameter-uses.tsx';
import { NoteList } from '#kit/form/note-list.tsx';
import { Ayrinti } from '#kit/page/ayrinti.tsx';
import { Disclaimer } from '#kit/page/disclaimer.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { PlainTable } from '#kit/table/plain-table.tsx';
import type { TesvikEligibility, TesvikReference } from '#shared/contracts/tesvik/uygunluk/eligibility.ts';
import {
  ELIGIBILITY_OUTCOME_LABELS,
  type EligibilityOutcome,
} from '#shared/tesvik/yatirim/uygunluk/evaluate.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatMoney } from '#shared/text/display.ts';
import { ResmiKaynak } from '../../mevzuat/kit/resmi-kaynak.tsx';

/**
 * Needs a tone for every outcome, since the key type is EligibilityOutcome. The badge serves both
 * the overall outcome and each programme's own.
 */
const OUTCOME_TONES: Readonly<Record<EligibilityOutcome, Tone>> = {
  uygun: 'success',
  belirsiz: 'warning',
  uygun_degil: 'danger',
};

export const OutcomeBadge = ({ outcome }: { outcome: EligibilityOutcome }) => (
  <StatusBadge label={ELIGIBILITY_OUTCOME_LABELS[outcome]} tone={OUTCOME_TONES[outcome]} />
);

type Program = TesvikEligibility['programs'][number];

/**
 * Names the first programme in the ranking. The switch has no default, so under strict checking a
 * new outcome fails to compile until it gets a sentence. When nothing is eligible, the ranking
 * still has an order but the headline leaves the name out.
 */
function headlineOf({ overall, ranking, programs }: TesvikEligibility): string {
  const best = programs.find(({ program }) => program === ranking[0])?.name ?? '';
  switch (overall) {
    case 'uygun':
      return `İlk sırada: ${best}.`;
    case 'belirsiz':
      return `İlk sırada ${best} var; uygunluğu doğrulama bekliyor.`;
    case 'uygun_degil':
      return 'Girilen bilgilerle hiçbir programın şartları sağlanmıyor.';
  }
}

function Programs({ result }: { result: TesvikEligibility }) {
  // One programme with a present value is enough to add both comparison columns for the whole
  // table. The headers and the cells test this same flag, which keeps them aligned; a programme
  // without the values gets blank cells.
  const compared = result.programs.some(({ presentValue }) => presentValue);
  // Walks the ranking, not the programmes, so their order in the result doesn't matter. With the
  // ranking B, A and the programmes A, B, the rows come out as B, A. The empty array makes flatMap
  // skip a code that has no programme.
  const ranked = result.ranking.flatMap(
    (code) => result.programs.find(({ program }) => program === code) ?? [],
  );
  // The table and the detail sections walk the same ranked list. Just the first programme is
  // passed as open, so the explanation of the best placed one is seen without a click.
  return (
    <>
      <PlainTable
        caption="Programların karşılaştırması"
        headers={[
          'Program',
          'Sonuç',
          'Katkı oranı',
          'Katkı tutarı',
          ...(compared ? ['Bugünkü değeri', 'Kullanım süresi (yıl)'] : []),
        ]}
      >
        {ranked.map(
          ({ program, name, outcome, contributionRate, contribution, presentValue, usageYears }) => (
            <tr key={program}>
              <th scope="row">{name}</th>
              <td>
                <OutcomeBadge outcome={outcome} />
              </td>
              <td>
                <Figure value={contributionRate} />
              </td>
              <td>
                <Figure value={contribution} />
              </td>
              {compared && (
                <>
                  <td>{presentValue && <Figure value={presentValue} />}</td>
                  <td>{usageYears && <Figure value={usageYears} />}</td>
                </>
              )}
            </tr>
          ),
        )}
      </PlainTable>
      <div className="grid gap-3">
        {ranked.map((program, index) => (
          <Ayrinti
            key={program.program}
            baslik={`${program.name}: gerekçeler ve destekler`}
            acik={index === 0}
          >
            <ProgramDetail program={program} />
          </Ayrinti>
        ))}
      </div>
    </>
  );
}

function ProgramDetail({ program }: { program: Program }) {
  const { reasons, missingConditions, supports, taxReductionBlock, usage, nominalSaving, schedule } = program;
  // Missing conditions can also appear among the reasons, so they are taken out here to avoid
  // listing them as met. With reasons A, B, C and B missing, A and C remain. The match is on the
  // exact text: a condition worded differently in the two lists would show up on both sides.
  const met = reasons.filter((reason) => !missingConditions.includes(reason));
  // The yearly tax figures need usage, and the table of periods needs a filled schedule; the two
  // are independent. The total saving sits inside the usage block, so it isn't shown without usage
  // even if nominalSaving is there.
  return (
    <div className="grid gap-3 text-sm">
      <div className="grid gap-4 sm:grid-cols-2">
        <section className="grid content-start gap-1">
          <h4 className="font-medium">Şartlar</h4>
          <BulletList items={met} emptyText="Sağlandığı kesin olan şart yok." />
          {missingConditions.length > 0 && (
            <>
              <h4 className="mt-1 font-medium">Eksik ya da doğrulanacak</h4>
              <BulletList items={missingConditions} emptyText="" />
            </>
          )}
        </section>
        <section className="grid content-start gap-1">
          <h4 className="font-medium">Destek unsurları</h4>
          <BulletList items={supports} emptyText="Destek unsuru yok." />
        </section>
      </div>
      {taxReductionBlock && <p className="text-warning">{taxReductionBlock}</p>}
      {usage && (
        <FactList
          items={{
            'Yıllık normal vergi': <Figure value={usage.annualNormalTax} align="left" />,
            'Yıllık indirimli vergi': <Figure value={usage.annualReducedTax} align="left" />,
            'Yıllık tasarruf': <Figure value={usage.annualSaving} align="left" />,
            'Katkının tükendiği dönem': <Figure value={usage.periodsToExhaust} align="left" />,
            'Toplam tasarruf': nominalSaving && <Figure value={nominalSaving} align="left" />,
            Uyarı: usage.warning,
          }}
        />
      )}
      {schedule.length > 0 && (
        <PlainTable caption="Dönem dönem kullanım" headers={['Dönem', 'Kullanılan katkı', 'Bugünkü değeri']}>
          {schedule.map(({ period, use, presentValue }) => (
            <tr key={period}>
              <th scope="row">{period}</th>
              <td className="tabular-nums">{formatMoney(use)}</td>
              <td className="tabular-nums">{formatMoney(presentValue)}</td>
            </tr>
          ))}
        </PlainTable>
      )}
    </div>
  );
}

/**
 * The keys are the texts of true, false and null, because the lookup turns minimum.met into a
 * string first. Null stays a case of its own: an amount that couldn't be compared must not read as
 * one below the minimum.
 */
const MET = { true: 'Karşılanıyor', false: 'Asgari tutarın altında', null: 'Karşılaştırılamadı' } as const;

/** What each programme would give, on what it rests and what has to be verified. */
export function EligibilityResultView({
  result,
  reference,
}: {
  result: TesvikEligibility;
  reference: TesvikReference;
}) {
  // The card for tax rates depends on taxRates being present, while the minimum investment card is
  // always drawn and says Belirlenmedi when the region is null.
  const { minimumInvestment: minimum, taxRates, earthquakeNote } = result;
  // Both note lists are merged through a Set, so a text found in several sources appears once, at
  // its first place: a, b followed by b, c gives a, b, c. Further down, a parameter keeps its
  // status just when it is 'ONAYLI'; any other is shown as 'DOGRULANMALI', so an unexpected status
  // can't pass as approved. Its source is handed on just when it is 'varsayilan'. Unresolved
  // parameters are listed apart, with the evaluation's own date in the note.
  return (
    <div className="grid grid-cols-1 gap-4">
      <div className="flex flex-wrap items-center gap-3">
        <OutcomeBadge outcome={result.overall} />
        <p className="min-w-0 font-medium">{headlineOf(result)}</p>
      </div>
      <Programs result={result} />
      <NoteList tone="warning" notes={[...new Set([...result.commonWarnings, ...result.spendingWarnings])]} />
      <div className="grid gap-4 sm:grid-cols-2">
        <Card title="Asgari yatırım tutarı">
          <FactList
            items={{
              Bölge: result.region === null ? 'Belirlenmedi' : `${result.region}. bölge`,
              'Gereken tutar': <Figure value={minimum.required} align="left" />,
              'Girilen tutar': <Figure value={minimum.entered} align="left" />,
              Sonuç: MET[`${minimum.met}`],
            }}
          />
        </Card>
        {taxRates && (
          <Card title="Kurumlar vergisi oranı">
            <FactList
              items={{
                Normal: <Figure value={taxRates.normal} align="left" />,
                İndirimli: <Figure value={taxRates.reduced} align="left" />,
                'İndirim oranı': <Figure value={taxRates.reduction} align="left" />,
              }}
            />
          </Card>
        )}
      </div>
      <NoteList
        notes={[
          ...new Set([
            ...result.derivationNotes,
            ...(earthquakeNote ? [earthquakeNote] : []),
            ...result.notes,
          ]),
        ]}
      />
      <Ayrinti baslik="Yasal parametreler ve veri kaynakları">
        <div className="grid gap-4">
          <MissingParameters
            missing={result.unresolvedParameters.map((code) => ({
              code,
              note: `${code} ${formatDate(result.asOf)} tarihinde parametre defterinde yok.`,
            }))}
          />
          <UsedParameters
            used={result.parameters.map(({ source, status, ...parameter }) => ({
              ...parameter,
              status: status === 'ONAYLI' ? status : 'DOGRULANMALI',
              validTo: null,
              officialSource: null,
              ...(source === 'varsayilan' && { source }),
            }))}
          />
          <Sources reference={reference} />
        </div>
      </Ayrinti>
      <Disclaimer text={result.disclaimer} />
    </div>
  );
}

/**
 * Draws on the reference alone, so it reads the same whatever was answered. The comma goes before
 * each link but the first, which leaves none trailing.
 */
const Sources = ({ reference: { sources, ek5Gaps, links } }: { reference: TesvikReference }) => (
  <>
    <PlainTable caption="Karar listeleri" headers={['Liste', 'Dayanak', 'Kaynak notu']}>
      {sources.map(({ code, title, basis, source }) => (
        <tr key={code}>
          <th scope="row">{title}</th>
          <td className="text-muted">{basis}</td>
          <td className="text-muted">{source}</td>
        </tr>
      ))}
    </PlainTable>
    <NoteList notes={ek5Gaps.map(({ province, note }) => `${province}: ${note}`)} />
    <p className="text-muted text-sm">
      Teyit için:{' '}
      {links.map(({ title, url }, index) => (
        <span key={url}>
          {index > 0 && ', '}
          <ResmiKaynak url={url}>{title}</ResmiKaynak>
        </span>
      ))}
    </p>
  </>
);

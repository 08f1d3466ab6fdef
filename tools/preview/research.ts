/*
 * Gives a company an R&D centre with projects, a year of expenses and a deduction period, then a
 * month of staff records for the same centre. Expenses and grants are made through the object that
 * researchProject returns, and their ids are passed to request calls that classify them. The
 * records are uneven on purpose of display: some months, grants and people lack a step that others
 * have. addStaff runs last because it needs the id of the first project.
 */
import type { TestCore } from '#main/testing/test-core.ts';
import { researchProject } from '#main/testing/test-research.ts';

/**
 * Two-digit texts from '01' to '12', ready to be put into dates and document numbers.
 */
const MONTHS = Array.from({ length: 12 }, (_, index) => String(index + 1).padStart(2, '0'));

/** An R&D centre with a project, its expenses of 2025, a grant and the year's deduction. */
export async function addResearch({ request, database }: TestCore, companyId: string): Promise<void> {
  // The returned object is kept because the loop below books expenses and grants on it; the second
  // project needs no more than to exist.
  const motor = researchProject(database.db, companyId, 'ARGE-1', 'Fırçasız motor sürücüsü');
  researchProject(database.db, companyId, 'ARGE-2', 'Paslanmaz kalıp tasarımı');
  const center = await request('argeInd.merkezKaydet', {
    companyId,
    centerKind: 'arge_merkezi',
    name: 'Gebze Ar-Ge',
    filePhase: 'belgelendi',
    certificateRef: '2023/1184',
    certificateDate: '2023-05-02',
    physicalSeparation: 'var',
    functionalSeparation: 'var',
    staffParamCode: 'ARGE_MERKEZI_ASGARI_PERSONEL',
    regulationDate: '2025-01-01',
    minimumRoles: ['arastirmaci', 'teknisyen'],
    activityReportDueOn: '2026-02-01',
  });
  const inCenter = { companyId, centerId: center.id };
  // The position gives the references AR-1 to AR-3, and the three shares add up to 2.5 full-time
  // equivalents.
  for (const [index, fte] of ['1', '1', '0.5'].entries())
    await request('argeInd.merkezPersonelKaydet', {
      ...inCenter,
      personRef: `AR-${index + 1}`,
      staffRole: 'arastirmaci',
      education: 'yuksek_lisans',
      fte,
    });
  await request('argeInd.merkezOlayKaydet', {
    ...inCenter,
    eventKind: 'denetim',
    eventDate: '2025-11-04',
    summary: 'Yerinde inceleme; eksik zaman çizelgeleri istendi.',
    completed: false,
  });
  await request('argeInd.projeBagiKaydet', {
    ...inCenter,
    projectId: motor.project.id,
    beneficiaryPath: 'arge_merkezi',
    activityKind: 'arge',
  });
  for (const month of MONTHS) {
    // The amount grows by 1,310.00 a month, from 49,560.75 in January to 63,970.75 in December, so
    // no two months are alike.
    const { id: expenseId } = motor.expense(48_250_75 + Number(month) * 1_310_00, {
      description: 'Mıknatıs ve sarf malzemesi',
      documentNo: `F-${month}`,
      expenseDate: `2025-${month}-12`,
    });
    // December's expense stays unclassified.
    if (month !== '12')
      await request('argeInd.giderSinifiKaydet', {
        companyId,
        expenseId,
        expenseClass: 'ilk_madde',
        deductionBasis: 'esas',
        grantEligibility: 'uygun',
      });
    // This comes after the classification, so the skipped months have theirs already. March and
    // April go on to receive a grant of 20,000.00 each, and March alone also gets a recorded
    // effect.
    if (month !== '03' && month !== '04') continue;
    const { id: allocationId } = motor.grant(expenseId, 20_000_00);
    if (month === '03')
      await request('argeInd.hibeEtkisiKaydet', {
        companyId,
        allocationId,
        effect: 'dusulur',
        basisRef: 'Destek kararı md. 7',
      });
  }
  // Names the deduction year for both the period and the indicator, which keeps the two on the
  // same company, kind and year.
  const year = { companyId, deductionKind: 'arge', fiscalYear: 2025 } as const;
  await request('argeInd.donemKaydet', {
    ...year,
    periodFrom: '2025-01-01',
    periodTo: '2025-12-31',
    taxInput: { ticariBilancoKariMinor: 420_000_00, kkegMinor: 18_400_00 },
    carryInManualMinor: 95_000_00,
    priorSpendManualMinor: 310_000_00,
  });
  await request('argeInd.gostergeKaydet', {
    ...year,
    code: 'PATENT',
    label: 'Tescilli patent sayısı',
    unit: 'adet',
    previousValue: '4',
    currentValue: '5',
  });
  await addStaff({ request }, companyId, motor.project.id);
}

/**
 * The order of the fields is the order in which addStaff destructures them. The last field is the
 * category for the later days of the month, and the fourth person has neither name, education nor
 * informatics flag.
 */
const PEOPLE = [
  ['AR-1', 'Elif Aydın', 'arastirmaci', 'doktora', true, 'uzaktan'],
  ['AR-2', 'Mert Şahin', 'arastirmaci', 'lisans', false, 'merkez_ici'],
  ['AR-3', 'Zeynep Karahasanoğlu', 'teknisyen', 'lisans_alti', false, 'uzaktan'],
  ['AR-4', null, 'destek_personeli', null, null, 'merkez_ici'],
] as const;
/**
 * Monday to Friday of two weeks in March 2026. Two digits are required, because the days are also
 * compared as text.
 */
const WORKDAYS = ['02', '03', '04', '05', '06', '09', '10', '11', '12', '13'];

/** A month of the centre's staff, one of whom works outside a part of the time. */
async function addStaff({ request }: Pick<TestCore, 'request'>, companyId: string, projectId: string) {
  const { id: workplaceId } = await request('destek.isyeriKaydet', {
    companyId,
    name: 'Gebze Ar-Ge Merkezi',
    kind: 'arge_merkezi',
    documentRef: '2023/1184',
  });
  for (const [personRef, displayName, role, educationLevel, informatics, category] of PEOPLE) {
    // With no display name, the && passes on null as the hire date as well.
    const person = await request('argeBordro.personelKaydet', {
      companyId,
      personRef,
      displayName,
      informatics,
      workplaceId,
      pathway: '5746',
      hireDate: displayName && '2024-02-01',
      dailyNormalMinutes: 480,
    });
    const own = { companyId, personnelId: person.id };
    await request('argeBordro.durumKaydet', { ...own, validFrom: '2025-01-01', role, educationLevel });
    // From the 10th on, the person's own category applies; as text, '10' is greater than '09'.
    // Someone with 'uzaktan' thus has six days inside and four outside, the latter worth 4 x 480 =
    // 1,920 minutes.
    for (const day of WORKDAYS)
      await request('argeBordro.gunKaydet', {
        ...own,
        workDate: `2026-03-${day}`,
        category: day > '09' ? category : 'merkez_ici',
        minutes: day === '06' ? 450 : 480,
      });
    // A second entry for the 6th, apart from the normal one: 450 normal minutes and 90 of overtime
    // make 540 for that day.
    await request('argeBordro.gunKaydet', {
      ...own,
      workDate: '2026-03-06',
      category: 'fazla_calisma',
      minutes: 90,
    });
    if (displayName)
      await request('argeBordro.gorevKaydet', { ...own, projectId, task: 'Sürücü devresi tasarımı' });
    // The calculation is requested after the days and the task of this person are stored.
    if (personRef === 'AR-1')
      await request('argeBordro.hesapKaydet', {
        ...own,
        period: '2026-03',
        grossMinor: 184_500_00,
        cumulativeBaseMinor: 312_400_00,
      });
  }
}

/** Whether the accounting program's SQL Server runs on this computer, or is reached from it. */
export const PROGRAM_ROLES = ['ana_makine', 'terminal', 'bilinmiyor'] as const;
export type ProgramRole = (typeof PROGRAM_ROLES)[number];

export const PROGRAM_ROLE_LABELS: Readonly<Record<ProgramRole, string>> = {
  ana_makine: 'Ana makine',
  terminal: 'Terminal',
  bilinmiyor: 'Bilinmiyor',
};

/** How much of the evidence is saved with a confirmed role. */
export const ROLE_EVIDENCE_LIMITS = { lines: 10, length: 400 } as const;

interface Detection {
  role: ProgramRole;
  mainHost: string | null;
  confirmed: { role: ProgramRole } | null;
}

export const effectiveRole = ({ role, confirmed }: Detection): ProgramRole => confirmed?.role ?? role;

/** The main machine as a terminal knows it. */
export const mainHostOf = (detection: Detection): string | null =>
  effectiveRole(detection) === 'terminal' ? detection.mainHost : null;

export const DIAGNOSIS_PLACES = ['ana_makine', 'terminal', 'ag'] as const;

export const DIAGNOSIS_WHERE_LABELS: Readonly<Record<(typeof DIAGNOSIS_PLACES)[number], string>> = {
  ana_makine: 'Ana makinede',
  terminal: 'Bu bilgisayarda',
  ag: 'Ağda',
};

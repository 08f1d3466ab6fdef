/** Legislation is the same for every company. */
const MEVZUAT = { module: 'uyum', sharedData: true } as const;

/** For reads, questions and the manual check of the sources. */
export const MEVZUAT_READ = { ...MEVZUAT, permission: 'read' } as const;

/** For writes; an operation that brings texts into the program asks for `import` in place of `edit`. */
export const MEVZUAT_WRITE = {
  ...MEVZUAT,
  permission: 'edit',
  audit: true,
  periodExempt: 'Mevzuat takibinin kaydıdır; hiçbir şirketin defterini değiştirmez.',
} as const;

const localTime = (day: string | undefined, clock: string) =>
  day ? new Date(`${day}T${clock}`).toISOString() : undefined;

/** A day of the user's own calendar begins and ends by his computer's clock. */
export const wholeDays = (from: string | undefined, to: string | undefined) => ({
  from: localTime(from, '00:00:00.000'),
  to: localTime(to, '23:59:59.999'),
});

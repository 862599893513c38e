/** Now, as "2027-01-31 09:30:00", by the clock of the place: that of the device, or what `TZ` sets. */
export function waktuSetempat(): string {
  const kini = new Date();
  const setempat = new Date(kini.getTime() - kini.getTimezoneOffset() * 60_000);
  return setempat.toISOString().slice(0, "2027-01-31T09:30:00".length).replace("T", " ");
}

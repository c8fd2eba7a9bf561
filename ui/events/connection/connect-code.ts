const CODE = /^(HARB-)?[A-HJ-NP-Z2-9]{6}$/;

/** The code as the service writes it, or nothing where it cannot be one: none has an I, an O, a 0 or a 1. */
export function readConnectCode(typed: string): string | undefined {
  const code = typed.trim().toUpperCase();
  return CODE.test(code) ? code : undefined;
}

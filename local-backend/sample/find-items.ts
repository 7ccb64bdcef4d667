/** Finds the services or parts in a text. "Coolant 3" means three of them, but "Engine oil 5W-30" is one. */
export function findItems<T>(text: string | undefined, find: (name: string, quantity: number) => T | undefined) {
  return (text?.split(', ') ?? []).map((entry): { master: T | undefined; quantity: number } => {
    const whole = find(entry, 1);
    if (whole) return { master: whole, quantity: 1 };
    const [, name = '', quantity] = /^(.*) (\d+)$/.exec(entry) ?? [];
    return { master: find(name, Number(quantity)), quantity: Number(quantity) };
  });
}

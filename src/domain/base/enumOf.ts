/** A vocabulary whose members are texts equal to their own names, in the order given. */
export const enumOf = <T extends string>(...names: T[]) =>
  Object.fromEntries(names.map((name) => [name, name])) as { readonly [Name in T]: Name }

/** A blank between them keeps a search from matching across name and address. */
export function findAgents<Agent extends { name: string; email?: string }>(
  agents: readonly Agent[],
  search: string,
): Agent[] {
  const wanted = search.trim().toLowerCase()
  return agents.filter(({ name, email = '' }) => `${name} ${email}`.toLowerCase().includes(wanted))
}

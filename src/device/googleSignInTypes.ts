export type GoogleClients = { webClientId?: string; androidClientId?: string; iosClientId?: string }

import { deleteItemAsync, getItemAsync, setItemAsync } from 'expo-secure-store'

export const getItem = (key: string): Promise<string | null> => getItemAsync(key)
export const setItem = (key: string, value: string): Promise<void> => setItemAsync(key, value)
export const deleteItem = (key: string): Promise<void> => deleteItemAsync(key)

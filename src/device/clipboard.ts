export { getStringAsync as readClipboard, setStringAsync as copyToClipboard } from 'expo-clipboard'

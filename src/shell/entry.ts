// The app's first file. The system may start the app only to hand over positions of a shift: no route is loaded
// then, and the task must be known all the same.
import '@expo/metro-runtime'
import '@/field/backgroundShift'
import 'expo-router/entry'

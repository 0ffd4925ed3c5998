import { useEffect, useState } from 'react'
import { useStore } from 'zustand'
import { usePersistedForm } from '@/drafts/usePersistedForm'
import {
  CHECKLIST_OPTIONS,
  type InspectionKind,
  initialChecklist,
  inspectionForm,
  NO_CHECKLIST,
} from './inspectionForm'
import type { Inspection } from './queries'

/**
 * The form of a tenancy's checklist. It opens once the saved checklists are loaded, or at once if it has unsaved changes,
 * even offline.
 */
export function useInspectionForm(tenancyId: string, kind: InspectionKind, saved?: readonly Inspection[]) {
  const persistedForm = usePersistedForm(`inspection:${tenancyId}:${kind}`, NO_CHECKLIST, CHECKLIST_OPTIONS)
  const isReady = useStore(persistedForm.store, (state) => state.isReady)
  const isRestored = useStore(persistedForm.store, (state) => state.isRestored)
  /** The kind whose saved checklist is in the form. */
  const [loadedKind, setLoadedKind] = useState<InspectionKind>()
  useEffect(() => {
    if (!saved || !isReady) return
    inspectionForm(persistedForm).mergeChecklist(initialChecklist(kind, saved))
    setLoadedKind(kind)
  }, [kind, persistedForm, saved, isReady])
  return { form: inspectionForm(persistedForm), isOpen: loadedKind === kind || isRestored }
}

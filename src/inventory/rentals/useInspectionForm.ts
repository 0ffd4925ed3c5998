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
  const kept = usePersistedForm(`inspection:${tenancyId}:${kind}`, NO_CHECKLIST, CHECKLIST_OPTIONS)
  const isReady = useStore(kept.store, (state) => state.isReady)
  const isRestored = useStore(kept.store, (state) => state.isRestored)
  const [loaded, setLoaded] = useState<InspectionKind>()
  useEffect(() => {
    if (!saved || !isReady) return
    inspectionForm(kept).mergeChecklist(initialChecklist(kind, saved))
    setLoaded(kind)
  }, [kind, kept, saved, isReady])
  return { form: inspectionForm(kept), isOpen: loaded === kind || isRestored }
}

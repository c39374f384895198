/** The system explains itself: its rules phase by phase, its drawings, and the real screens beside them. */
import { type ComponentType, lazy, type ReactNode, Suspense, useMemo, useState } from "react";
import { AppErrorBoundary } from "../../ui/page/AppErrorBoundary.tsx";
import type { PageProps } from "../../ui/page/view.ts";
import { ArchitectureDecisionsView } from "./Decisions.tsx";
import styles from "./Developer.module.css";
import { SpecificationDocumentView } from "./FullDocument.tsx";
import { DevSpecHeader } from "./Header.tsx";
import { MasterPromptModal } from "./MasterPrompt.tsx";
import { type DevViewId, phases, type SpecPhase } from "./phases.ts";
import { SpecSectionViewer } from "./SectionViewer.tsx";
import { DevSpecSidebar } from "./Sidebar.tsx";
import { filterSpecSections } from "./texts/sections.ts";
import { usePhaseTexts } from "./usePhaseTexts.ts";

/**
 * `lazy` expects a module with a default export, while these modules export by name, so the named
 * component is wrapped as the default. `Name` ties the string to the export, and a misspelt name
 * fails to compile. The import starts only when the view is first rendered.
 */
const lazyView = <Name extends string>(load: () => Promise<Record<Name, ComponentType>>, name: Name) =>
  lazy(async () => ({ default: (await load())[name] }));

/**
 * Built once at module level on purpose. Calling `lazy` during a render would make a new component
 * type each time, and React would throw away the drawing's state and load it again.
 */
const drawings: Partial<Record<DevViewId, ComponentType>> = {
  "admin-dashboard": lazyView(() => import("./mockups/ControlCenter.tsx"), "SuperAdminControlCenterMock"),
  "admin-rbac": lazyView(() => import("./mockups/RbacMatrix.tsx"), "SuperAdminRbacMatrix"),
  monorepo: lazyView(() => import("./explainers/PackageExplorer.tsx"), "MonorepoPackageExplorer"),
  backend: lazyView(() => import("./explainers/RequestPipeline.tsx"), "RequestPipelineVisualizer"),
  schema: lazyView(() => import("./explainers/SchemaExplorer.tsx"), "DatabaseSchemaExplorer"),
  cascade: lazyView(() => import("./explainers/TransactionCascade.tsx"), "TransactionCascadeView"),
  tenant: lazyView(() => import("./explainers/TenantIsolation.tsx"), "TenantIsolationExplainer"),
};

/** Screens of the system itself, by their name among its views. */
const realScreens: Partial<Record<DevViewId, string>> = {
  "onboarding-wizard": "onboarding-wizard",
  "business-settings": "settings",
  "phase4b-tester": "phase4b-tester",
};

/**
 * The banner stands outside the error boundary, so the way back to the shop remains even when
 * everything below it has failed.
 */
export default function DeveloperSpecMode(props: PageProps["developer"]) {
  return (
    <div className={styles.mode}>
      <div className={styles.banner}>
        🛠️ Developer Specification & Phase Tester Mode (?dev=true active)
        <button type="button" onClick={props.onExitDev}>
          ✕ Exit Dev Mode (Back to Shop)
        </button>
      </div>
      <AppErrorBoundary contextLabel="Developer mode" onBackHome={props.onExitDev}>
        <Mode {...props} />
      </AppErrorBoundary>
    </div>
  );
}

function Mode({ DemoScreen, Phase4aSuite }: PageProps["developer"]) {
  const { phase, sections, turnTo } = usePhaseTexts("phase6a");
  // Must name the same phase as the one handed to `usePhaseTexts` above, or the first active id
  // would belong to another phase's sections.
  const [activeId, setActiveId] = useState(phases.phase6a.firstSection);
  const [search, setSearch] = useState("");
  const [view, setView] = useState<DevViewId>("client-app-shell");
  const [isFullDocument, setFullDocument] = useState(false);
  const [isPromptOpen, setPromptOpen] = useState(false);
  // The search narrows the sidebar only. The viewer, its previous and next buttons and the full
  // document go on using the unfiltered `sections`.
  const found = useMemo(() => filterSpecSections(sections, search), [sections, search]);

  // The section, the view and the full-document flag change together in the callback given to
  // `turnTo`, so the id never has to be matched by hand against another phase's list. The search
  // text is left as it is.
  const selectPhase = (next: SpecPhase) =>
    turnTo(next, () => {
      setActiveId(phases[next].firstSection);
      setView(phases[next].view);
      setFullDocument(false);
    });
  // Choosing a view also leaves the full document, which would otherwise cover it, because
  // `screenOf` asks for that flag first.
  const show = (next: DevViewId) => {
    setView(next);
    setFullDocument(false);
  };
  const open = (id: number) => {
    setActiveId(id);
    show("spec");
  };

  // An id that is not in the list gives -1, and the viewer falls back to the first section; with
  // an empty list there is no viewer at all. For the third of five sections `at` is 2, so there is
  // a previous one (2 > 0) and a next one (2 < 4).
  const at = sections.findIndex(({ id }) => id === activeId);
  const section = sections[at] ?? sections[0];
  const viewer = section && (
    <SpecSectionViewer
      section={section}
      hasPrev={at > 0}
      hasNext={at < sections.length - 1}
      onPrevSection={() => setActiveId(sections[at - 1]?.id ?? activeId)}
      onNextSection={() => setActiveId(sections[at + 1]?.id ?? activeId)}
    />
  );

  // The order decides: the full document wins over the stored view, then come the screens handed
  // in by the caller, the decisions, the real screens by name and the drawings. What is left,
  // "spec" among it, ends at the section viewer.
  const screenOf = (): ReactNode => {
    if (isFullDocument) return <SpecificationDocumentView sections={sections} currentPhase={phase} />;
    if (view === "client-app-shell") return <DemoScreen />;
    if (view === "phase4a-tester") return <Phase4aSuite />;
    if (view === "decisions") return <ArchitectureDecisionsView currentPhase={phase} />;
    const real = realScreens[view];
    if (real) return <DemoScreen view={real} />;
    const Drawing = drawings[view];
    return Drawing ? <Drawing /> : viewer;
  };
  // Marks the views that get the `data-whole` attribute on the main area. Where this is false,
  // undefined is passed instead, so the attribute is absent and not written as "false".
  const isWhole = !isFullDocument && (view === "client-app-shell" || view === "spec");
  // Serves as the key of the inner error boundary. A new value mounts a fresh boundary, so a
  // failure in one view does not stay on the screen after the reader turns to another; the full
  // document needs a name of its own for the same reason.
  const shown = isFullDocument ? "full document" : view;

  return (
    <>
      <DevSpecHeader
        searchQuery={search}
        setSearchQuery={setSearch}
        currentPhase={phase}
        setCurrentPhase={selectPhase}
        isFullDocument={isFullDocument}
        onToggleFullDocument={() => setFullDocument(!isFullDocument)}
        onOpenAiAssistant={() => show("spec")}
        onOpenMasterPrompt={() => setPromptOpen(true)}
      />
      <div className={styles.columns}>
        <DevSpecSidebar
          sections={found}
          activeSectionId={section?.id}
          onSelectSection={open}
          activeView={isFullDocument ? undefined : view}
          setActiveView={show}
          currentPhase={phase}
          setCurrentPhase={selectPhase}
        />
        <main className={styles.main} data-whole={isWhole || undefined}>
          <AppErrorBoundary key={shown} contextLabel={shown} onBackHome={() => show("spec")}>
            <Suspense fallback={<p className={styles.wait}>Loading…</p>}>{screenOf()}</Suspense>
          </AppErrorBoundary>
        </main>
      </div>
      <MasterPromptModal isOpen={isPromptOpen} onClose={() => setPromptOpen(false)} currentPhase={phase} />
    </>
  );
}

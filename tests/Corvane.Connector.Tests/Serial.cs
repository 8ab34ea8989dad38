// The application's clock, settings, ports and event queue are one to a process, so its tests take turns.
[assembly: CollectionBehavior(DisableTestParallelization = true)]

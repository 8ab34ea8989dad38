/*
 * Turns a notice about a dive computer into a toast with its picture, value and click action, and
 * returns a handle through which the caller changes or releases that toast.
 */
using Corvane.App.Widgets;
using Corvane.LogBook.DiveComputers;

namespace Corvane.App.DiveComputers;

/// <summary>Notices with the picture of the dive computer that they are about.</summary>
public sealed class DiveComputerNotices(NotificationController notices) : IDiveComputerNotices
{
    public IShownNotice Show(DiveComputerNotice notice)
    {
        var shown = notices.Show(notice.Label, notice.Kind);
        shown.Row = shown.Row with
        {
            Value = notice.Value,
            SubIcon = CVDiveComputerImageHelper.GetImageData(notice.ModelName ?? ""),
            Action = notice.OnClick,
        };
        // Whole milliseconds are passed on, so a duration of 2.5 seconds becomes 2500.
        if (notice.Duration is { } duration) shown.ReleaseIn((int)duration.TotalMilliseconds);
        return new Shown(shown);
    }

    private sealed class Shown(Notification notice) : IShownNotice
    {
        /// <summary>
        /// Copying the row keeps the picture and click action that Show put there.
        /// </summary>
        public void SetValue(string value) => notice.Row = notice.Row with { Value = value };

        public void SetProgress(int current, int total, float fraction) => notice.SetProgress(current, total, fraction);

        public void Release() => notice.Release();
    }
}

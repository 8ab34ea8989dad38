using System.Globalization;
using System.Reflection;

namespace Corvane.Foundation;

/// <summary>Which build of the application this is, as the build wrote it into the assembly. What it didn't know is empty or 0.</summary>
public sealed record BuildSettingsSO
{
    public static BuildSettingsSO Current { get; } = Read(typeof(BuildSettingsSO).Assembly);

    public string CommitNumber { get; init; } = "";

    public string BuildNumber { get; init; } = "";

    public string Version { get; init; } = "";

    /// <summary>Milliseconds since 1970, UTC.</summary>
    public long BuildTime { get; init; }

    /// <summary>The name of this version, with underscores in place of blanks.</summary>
    public string CodeName { get; init; } = "";

    /// <summary>Whether this build is for developers, and not for divers.</summary>
    public bool IsForDevelopment { get; init; }

    /// <summary>All that is known of the build as one text, for support.</summary>
    public string FormatBuildVersion() => LocalizeHelper.Format(
        "support/f_build_details_0_1_2_3_4_5",
        LocalizeHelper.Get("common/version"),
        Version,
        BuildNumber,
        CommitNumber,
        BuildTime == 0 ? "" : DateTime.UnixEpoch.AddMilliseconds(BuildTime).ToString("yyyy-MM-dd HH:mm", CultureInfo.InvariantCulture),
        CodeName.Replace('_', ' '));

    private static BuildSettingsSO Read(Assembly assembly)
    {
        var written = assembly.GetCustomAttributes<AssemblyMetadataAttribute>().ToDictionary(entry => entry.Key, entry => entry.Value ?? "");
        var version = assembly.GetCustomAttribute<AssemblyInformationalVersionAttribute>()!.InformationalVersion.Split('+');
        return new BuildSettingsSO
        {
            Version = version[0],
            CommitNumber = version.ElementAtOrDefault(1) ?? "",
            BuildNumber = written.GetValueOrDefault("BuildNumber", ""),
            BuildTime = long.TryParse(written.GetValueOrDefault("BuildTime"), CultureInfo.InvariantCulture, out var time) ? time : 0,
            CodeName = written.GetValueOrDefault("CodeName", ""),
            IsForDevelopment = assembly.GetCustomAttribute<AssemblyConfigurationAttribute>()?.Configuration == "Debug",
        };
    }
}
